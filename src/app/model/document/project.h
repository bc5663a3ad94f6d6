#pragma once

#include <memory>
#include <vector>

#include "app/base/dialogs/menu_item_data.h"
#include "app/chart_types.h"
#include "app/data/field_reference.h"
#include "app/data/field_value.h"
#include "app/engine_names.h"
#include "wrapper/project.h"

namespace app {

class ChartView;
class NodeCalendars;
class Records;
class RyAdditionalViewHandler;
class RyBarChart;
class RyCalendarHandler;
class RyDataTable;
class RyDataTableHandler;
class RyFilterHandler;
class RyFormatsHighlights;
class RyGlobalDataHolder;
class RyInterface;
class RyLayoutAttributesData;
class RyLogicModule;
class RyMapHandler;
class RyNodeEditData;
class RyObjectContainerHandler;
class RyParameterData;
class RyProjectData;
class RyScheduleData;
class RyTextPlotData;
class RyUpdateBehaviorHandler;
class Scheduling;
class SymbolShapes;
enum class FieldConversion;

// The document of one control: the engine's project, with the settings, the data tables, the
// handlers of configured elements and the chart. It builds them from the holder's configuration,
// owns them and ends them; their work is their own. The holder outlives it.
//
// It is opened from a definition, then filled from a data file or record by record:
//
//   RyMultiProject project(holder);
//   project.open(definition);
//   project.insertRecord(TableKind::mainData, value);
//   project.endLoading();
class RyMultiProject final : public GfProject {
 public:
  // Reads the settings and the calendars.
  explicit RyMultiProject(RyGlobalDataHolder& holder);
  ~RyMultiProject() override;

  // Builds the tables and the Gantt chart, and loads the data file if one is named. Without a text,
  // the definition is read from the ".ifd" file beside the configuration. False after a message.
  bool open(TextView definition, TextView dataFile = {});
  bool hasInterface() const { return interface_ != nullptr; }  // its tables are there
  // Adds the records of a data file to an open document.
  bool loadData(TextView dataFile);
  // Adds those of another document with the same tables, and its data file counts as this one's.
  void loadData(const RyMultiProject& other);
  // The data file that was loaded or saved last; empty for none.
  Text getPathName() const;

  // Records that arrive during a loading phase are shown together at its end.
  bool beginLoading();
  void endLoading();
  // Within a loading phase, which it begins if need be: the new node or link, or null when its
  // record is refused. A link needs both its nodes.
  GfDCUser* insertRecord(TableKind kind, const RecordValue& value);

  RyGlobalDataHolder& getGlobalDataHolder() const { return holder_; }
  ChartView* getView() const;  // null without one

  Records& records() const { return *records_; }
  NodeCalendars& nodeCalendars() const { return *nodeCalendars_; }
  Scheduling& scheduling() const { return *scheduling_; }
  SymbolShapes& symbolShapes() const { return *symbolShapes_; }

  RyParameterData& getParameterData() const { return *parameters_; }
  RyProjectData& getProjectData() const { return *projectData_; }
  RyLayoutAttributesData& getLayoutAttributesData() const { return *layoutAttributes_; }
  RyScheduleData& getScheduleData() const { return *scheduleData_; }
  RyNodeEditData& getNodeEditData() const { return *nodeEditData_; }
  RyTextPlotData& getTextPlotData();  // read when it is first asked for
  KlBAMenuItemData& getMenuItemData() { return menuItems_; }
  RyCalendarHandler& getCalendarHandler() const { return *calendars_; }
  // The names of months, weekdays and the like.
  GfDataContainer& getDateStringDisplayDC() const { return *dateTexts_; }
  // Gives the engine those of the configuration, unless the application supplies its own.
  void updateDateStringDisplaySettings();
  void updateSuppliedTexts();  // of dates and links, which are asked for in advance

  // These are there once it is open.
  RyInterface& getInterface() const { return *interface_; }
  RyLogicModule& getLogicModule() const { return *logicModule_; }
  RyDataTableHandler& getDataTableHandler() const { return *dataTables_; }
  RyFilterHandler& getFilterHandler() const { return *filters_; }
  RyFormatsHighlights& getFormatsHighlights() const { return *formats_; }
  RyMapHandler& getMapHandler() const { return *maps_; }
  RyObjectContainerHandler& getObjectContainerHandler() const { return *objectContainers_; }
  RyAdditionalViewHandler& getAdditionalViewHandler() const { return *additionalViews_; }
  RyUpdateBehaviorHandler& getUpdateBehaviorHandler() const { return *updateBehaviors_; }
  RyDataTable* getRyDataTableByContext(TableKind kind) const;  // null when there is none
  bool isEmpty() const;                                        // no table has a record

  RyBarChart* getRyBarChart() const { return chart_.get(); }  // also while it is being built
  RyBarChart& getOrCreateRyBarChart();

  // Whether there are unsaved changes of the data.
  bool isModified() const { return modified_; }
  void setModified(bool modified) { modified_ = modified; }

  // Writes the records to a data file. After a failure the document stays modified.
  bool OnSaveDocument(TextView path);
  // Writes every setting and element, changed or not. Sections that are only read stay as they are.
  void dumpConfiguration(KlBAIniFile& ini);
  // Around a change of the tables: references to fields become names, and numbers again.
  void preserveOrRestoreDataFieldIDs(FieldConversion direction);

 private:
  // Takes the interface, whose definition has been read, and builds what depends on tables.
  void initInterface(std::unique_ptr<RyInterface> interface);
  void readSettings(KlBAIniFile& ini);
  void readElements(KlBAIniFile& ini);

  RyGlobalDataHolder& holder_;
  bool modified_ = false;
  KlBAMenuItemData menuItems_;

  // They end from the last to the first.
  std::unique_ptr<RyScheduleData> scheduleData_;
  std::unique_ptr<Scheduling> scheduling_;
  std::unique_ptr<RyParameterData> parameters_;
  std::unique_ptr<RyProjectData> projectData_;
  std::unique_ptr<RyLayoutAttributesData> layoutAttributes_;
  std::unique_ptr<RyNodeEditData> nodeEditData_;
  std::unique_ptr<GfDataContainer> dateTexts_;
  std::unique_ptr<RyCalendarHandler> calendars_;
  std::unique_ptr<NodeCalendars> nodeCalendars_;
  std::unique_ptr<Records> records_;
  std::unique_ptr<SymbolShapes> symbolShapes_;
  std::unique_ptr<RyInterface> interface_;
  std::unique_ptr<RyFilterHandler> filters_;
  std::unique_ptr<RyDataTableHandler> dataTables_;
  std::unique_ptr<RyTextPlotData> textPlotData_;
  std::unique_ptr<RyLogicModule> logicModule_;
  std::unique_ptr<RyFormatsHighlights> formats_;
  std::unique_ptr<RyMapHandler> maps_;
  std::unique_ptr<RyObjectContainerHandler> objectContainers_;
  std::unique_ptr<RyAdditionalViewHandler> additionalViews_;
  std::unique_ptr<RyUpdateBehaviorHandler> updateBehaviors_;
  std::unique_ptr<RyBarChart> chart_;
};

}  // namespace app
