/*
 * Builds the document in two stages and takes it down again. The constructor reads what needs no
 * tables: settings, menu items, scheduling and calendars. initInterface then takes the definition
 * and builds the tables, the handlers that refer to them, the logic module and the chart settings.
 * Until then the interface and those handlers are null, so saving and dumpConfiguration need an
 * open document. The text plot data and the chart are made when they are first asked for.
 */
#include "app/model/document/project.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/maps/map_handler.h"
#include "app/appearance/tables/symbol_shapes.h"
#include "app/calendars/calendar_handler.h"
#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/document/chart_settings.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/scheduling.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/client.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/interaction/additional_views.h"
#include "app/settings/interaction/update_behaviors.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/node_edit_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "app/settings/settings_data.h"
#include "wrapper/data.h"

namespace app {
namespace {

constexpr TextView kBarMenuSection = u"BarMenuItems";
constexpr unsigned kAutoScheduleCommand = 40090;
constexpr unsigned kDateLineGridCommand = 40105;

}  // namespace

// Members are built in the order of their declaration, not of this list, so parameters_ must stay
// declared before nodeEditData_, which is built from it. Records and SymbolShapes get the project
// while it is still unfinished.
RyMultiProject::RyMultiProject(RyGlobalDataHolder& holder)
    : GfProject(holder.getGfClient()),
      holder_(holder),
      scheduleData_(std::make_unique<RyScheduleData>(holder)),
      parameters_(std::make_unique<RyParameterData>(&holder)),
      projectData_(std::make_unique<RyProjectData>(holder)),
      layoutAttributes_(std::make_unique<RyLayoutAttributesData>(&holder)),
      nodeEditData_(std::make_unique<RyNodeEditData>(*parameters_)),
      records_(std::make_unique<Records>(*this)),
      symbolShapes_(std::make_unique<SymbolShapes>(*this)) {
  set(ProjectAttr::name, u"PROJECT NO. 1");
  set(ProjectAttr::nodeIDs, Identification::byName);
  set(ProjectAttr::linkIDs, Identification::byName);

  KlBAIniFile ini(holder);
  readSettings(ini);
  dateTexts_ = std::make_unique<GfSetDataContainer>(*this);
  scheduling_ = std::make_unique<Scheduling>(*this);
  // Needs readSettings to have run, as the item only then has its configured state.
  scheduling_->setAutoSchedule(menuItems_.isItemChecked(kAutoScheduleCommand));
  calendars_ = std::make_unique<RyCalendarHandler>(*this);
  nodeCalendars_ = std::make_unique<NodeCalendars>(*this);
  nodeCalendars_->readCalendars();
}

RyMultiProject::~RyMultiProject() {
  // The chart goes first, while the records and handlers are still there; the records follow
  // before any other member ends.
  chart_.reset();
  if (dataTables_) dataTables_->deleteDataRecords({}, RyDataRecordCollection::EngineObjects::kept);
  // Another document may have put its own interface there since, and that one has to stay.
  if (holder_.getSavedInterface() == interface_.get()) holder_.setSavedInterface(nullptr);
  if (!parameters_->getLogFileName().empty()) holder_.getGfSystem().set(SystemAttr::closeTrace);
}

void RyMultiProject::readSettings(KlBAIniFile& ini) {
  parameters_->readSettings(ini);
  // The trace starts as soon as its file name is known, before the other settings are read, so
  // that engine calls made from here on can be in it.
  if (const Text& log = parameters_->getLogFileName(); !log.empty()) {
    holder_.getGfSystem().traceOwnCalls(log);
  }
  holder_.getMasterSettingsData().readAll(ini, MasterSettingsGroup::document);
  holder_.getMasterSettingsData().readAll(ini, MasterSettingsGroup::layout);
  holder_.getGfClient().updateAttributes();
  projectData_->readSettings(ini);
  scheduleData_->readSettings(ini);
  nodeEditData_->readSettings(ini);

  // The items get their defaults before the section is read, so that the configuration can replace
  // them.
  menuItems_.addCheckItem(kAutoScheduleCommand, false, u"AutoSchedule");
  menuItems_.addCheckItem(kDateLineGridCommand, false, u"DateLineGrid");
  menuItems_.readSettings(ini, kBarMenuSection);
}

void RyMultiProject::initInterface(std::unique_ptr<RyInterface> interface) {
  interface_ = std::move(interface);
  holder_.setSavedInterface(interface_.get());
  parameters_->connectToDataDefinition(interface_.get());
  if (parameters_->isOfOtherDefinition()) scheduleData_->takeFieldsFromDefinition();
  // This has to be in the interface before readElements builds the tables from it.
  if (KlBATableInfo* const first = interface_->getTableInfo(0)) {
    first->relationType = parameters_->getRelationType();
  }
  KlBAIniFile ini(holder_);
  readElements(ini);
  logicModule_ = std::make_unique<RyLogicModule>(*this);
  readChartSettings(*this, ini);
  layoutAttributes_->connectToDataDefinition(interface_.get());
}

void RyMultiProject::readElements(KlBAIniFile& ini) {
  // The handler is in its member before it reads, so the project can already hand it out
  // meanwhile. The order of the calls below counts: filters and formats take the tables, and maps
  // take the filters.
  const auto read = [&]<class Handler>(std::unique_ptr<Handler>& handler, auto&&... arguments) {
    handler = std::make_unique<Handler>(arguments...);
    handler->readSettings(ini);
  };
  read(dataTables_, *interface_);
  dataTables_->initAllDataRecordCollections(*this);
  read(filters_, holder_, *interface_, *dataTables_);
  read(formats_, holder_, *interface_, *dataTables_);
  read(maps_, holder_, filters_.get());
  read(objectContainers_, *this);
  read(additionalViews_, holder_);
  additionalViews_->importLegacyWorldViewSettings(ini);
  read(updateBehaviors_, holder_);
}

ChartView* RyMultiProject::getView() const {
  // The cast also gives null when the current view is of another kind.
  return dynamic_cast<ChartView*>(holder_.getCurrentView());
}

RyTextPlotData& RyMultiProject::getTextPlotData() {
  if (!textPlotData_) {
    textPlotData_ = std::make_unique<RyTextPlotData>(holder_);
    KlBAIniFile ini(holder_);
    textPlotData_->readSettings(ini);
    textPlotData_->getLegendData().importLegendTitle(*layoutAttributes_);
    textPlotData_->migrateLegendComponent(*layoutAttributes_);
  }
  return *textPlotData_;
}

RyDataTable* RyMultiProject::getRyDataTableByContext(TableKind kind) const {
  const int index = parameters_->getDataTableYcDCIndex(kind);
  // A negative index stands for a kind without a table. Before the document is open, no kind has
  // one.
  return dataTables_ && index >= 0 ? dataTables_->getDataTableByYcDCIndex(index) : nullptr;
}

bool RyMultiProject::isEmpty() const { return !dataTables_ || !dataTables_->hasDataRecords(); }

RyBarChart& RyMultiProject::getOrCreateRyBarChart() {
  if (!chart_) {
    // The member is set before createChart runs, so that getRyBarChart finds the chart while it is
    // being built.
    chart_ = std::make_unique<RyBarChart>(*this);
    KlBAIniFile ini(holder_);
    chart_->createChart(ini);
  }
  return *chart_;
}

bool RyMultiProject::OnSaveDocument(TextView path) {
  const Text formerPath = interface_->getModule().getDataFileName();
  // The name has to be set before the records are written, since they go to the file that the
  // interface names. A failure brings back the former name, which was copied for that.
  interface_->setMainFileName(path);
  const bool saved = logicModule_->writeRecordsToInterface();
  if (!saved) interface_->setMainFileName(formerPath);
  // A failed save marks the document as modified even if it wasn't before.
  setModified(!saved);
  return saved;
}

void RyMultiProject::dumpConfiguration(KlBAIniFile& ini) {
  // getTextPlotData reads its settings here if they haven't been asked for yet, so they are
  // written in that case too.
  for (SettingsRecord* const record : std::initializer_list<SettingsRecord*>{
           layoutAttributes_.get(), projectData_.get(), parameters_.get(), scheduleData_.get(),
           &getTextPlotData(), &holder_.getMasterSettingsData(),
           &holder_.getGraphicAttributesData(), &holder_.getSettingsData()}) {
    record->dumpSettings(ini);
  }
  if (nodeEditData_->isModified()) nodeEditData_->dumpSettings(ini);
  filters_->writeSettings(ini);
  formats_->writeSettings(ini);
  for (RyHandler* const handler : std::initializer_list<RyHandler*>{
           maps_.get(), objectContainers_.get(), additionalViews_.get(), updateBehaviors_.get(),
           calendars_.get(), dataTables_.get()}) {
    handler->writeSettings(ini);
  }
  // Scheduling holds the current state, while the item may still have the one that was read at the
  // start. Without this step, a later switch of automatic scheduling would not be saved.
  menuItems_.setCheckItem(kAutoScheduleCommand, scheduling_->getAutoSchedule(),
                          KlBAMenuItemData::KlBAMenuItemDataFlags::setModified);
  menuItems_.writeSettings(ini, kBarMenuSection);
  if (chart_) chart_->writeSettings(ini);
}

void RyMultiProject::updateDateStringDisplaySettings() {
  KlBAIniFile ini(holder_);
  fillDateTexts(*dateTexts_, ini);
  // The application's texts come after those of the configuration, so that they can replace them
  // before the engine gets the container.
  if (const KlBATextEntryHandler* const application = holder_.getTextEntryHandler()) {
    supplyDateTexts(*dateTexts_, *application);
  }
  holder_.getGfClient().set(ClientAttr::setCalendarTexts, dateTexts_.get());
}

void RyMultiProject::updateSuppliedTexts() {
  updateDateStringDisplaySettings();
  interface_->updateRelationTypeNames();
}

void RyMultiProject::preserveOrRestoreDataFieldIDs(FieldConversion direction) {
  for (FieldReferringRecord* const record : std::initializer_list<FieldReferringRecord*>{
           layoutAttributes_.get(), parameters_.get(), scheduleData_.get()}) {
    record->convertFieldReferences(*dataTables_, direction);
  }
  holder_.convertDataFieldReferences(*dataTables_, direction);
}

}  // namespace app
