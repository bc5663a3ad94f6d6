#include "app/scales/grids/date_line.h"

#include <algorithm>
#include <utility>

#include "app/appearance/formats/format.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/dates/date_time.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/data/field_sources.h"
#include "app/elements/engine_settings.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/grids.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "platform/graphics/color.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"

namespace app {
namespace {

// clang-format off
constexpr Key kDateLineKeys[] = {
    {.slot = RyDateLine::kMoveable, .name = u"Moveable", .fresh = u"YES"},
    {.slot = RyDateLine::kUpdateBehaviorName, .name = u"UpdateBehaviorName",
     .refersTo = ElementType::updateBehavior},
    {.slot = RyDateLine::kDate, .name = u"Date", .kind = Key::date, .missing = kToday,
     .keepsEmpty = true, .interactive = true},
    {.slot = RyDateLine::kDateField, .name = u"DateField", .kind = Key::dataField},
};

constexpr Setting<ValueLineAttr> kDateLineSettings[] = {
    {.slot = RyDateLine::kDateField, .attribute = ValueLineAttr::dateField, .otherwise = -1},
    {.slot = RyDateLine::kCenterNotched, .attribute = ValueLineAttr::snapTarget,
     .as = Conversion::yesNo},
};
// clang-format on

void setIfEmpty(RyAttribute& attribute, Slot slot, TextView text) {
  if (attribute.getString(slot).empty()) attribute.setString(slot, text);
}

// Older configurations have one date line, among the parameters.
void convertOlderDateLine(KlBAIniFile& ini) {
  constexpr TextView kFirstLine = u"DateLine_1";
  if (!ini.isInMemory() || ini.existsSection(kFirstLine) || !ini.existsSection(u"BarParameter")) {
    return;
  }
  Text date;
  if (!ini.readYesNoPrefixedString(u"DateLine", false, date)) return;
  const bool isMoveable = ini.readBool(u"DateLineMoveable", true);
  const Text name = ini.readString(u"DateLineName", u"DateLine");
  for (const TextView key : {u"DateLine", u"DateLineMoveable", u"DateLineName"}) ini.deleteKey(key);

  ini.setSection(kFirstLine);
  ini.writeString(u"Name", name);
  ini.writeString(u"Date", date);
  ini.writeBool(u"Moveable", isMoveable);
  ini.writeBool(u"Visible", true);
}

}  // namespace

const KeyTable& RyDateLine::dateLineKeys() {
  static const KeyTable& table =
      *new KeyTable(kDateLineKeys, {.base = &commonKeys(), .lastCompared = kTextRotate});
  return table;
}

RyDateLine::RyDateLine(TextView fileDateFormat)
    : RyGridAndLineBase(dateLineKeys()), fileDateFormat_(fileDateFormat) {}

RyDateLine::RyDateLine(const RyDateLine& other)
    : RyGridAndLineBase(other), fileDateFormat_(other.fileDateFormat_) {}

RyDateLine::~RyDateLine() { RyDateLine::removeGfObjects(); }

void RyDateLine::setDefaults(int subType) {
  RyGridAndLineBase::setDefaults(subType);
  setString(kFontName, u"Arial");
  setString(kFontBody, u"YC_BOLD");
  setString(kFontSize, u"9");
  setString(kFontColor, u"RGB(31,41,51)");
  setString(kDrawingPriority, u"100");  // no bar hides its label
  setString(kDate, KlBADateTime::getTimenowString(kDefaultDateFormat));
  completeDefaults();
}

void RyDateLine::completeDefaults() {
  setIfEmpty(*this, kIdentifiable, u"YC_YES");
  setIfEmpty(*getHighlight(), RyHighlight::kLineType, u"YC_DOTTED");
  setIfEmpty(*getHighlight(), RyHighlight::kLineThickness, u"2");
  setIfEmpty(*getHighlight(), RyHighlight::kLineColor, u"YC_RED");
  setIfEmpty(*getHighlight(), RyHighlight::kFillPattern, u"YC_NO_PATTERN");
}

uint32_t RyDateLine::getShownDate() const {
  const auto* const line = static_cast<const GfValueLine*>(getGfGridAndLineBase());
  return line && hasFixDate() ? line->get(ValueLineAttr::date) : 0;
}

bool RyDateLine::updateEngineRegistration(bool registered) {
  return hasFixDate() && RyGridAndLineBase::updateEngineRegistration(registered);
}

void RyDateLine::removeGfObjects() {
  RyGridAndLineBase::removeGfObjects();
  ownFormat_.reset();
}

std::unique_ptr<GfGridAndLineBase> RyDateLine::createGfObject(GfChart& chart) const {
  return std::make_unique<GfValueLine>(chart);
}

void RyDateLine::applyOwnSettings(const EngineContext& context, int change) {
  const bool hasNewDate = concerns(change, {kDate}) && !getString(kDate).empty();
  const ExplainedErrors explained(context.client, [this] { return explainUnusable(kDate); });
  const uint32_t date =
      hasNewDate ? RyTool::dateStringToULong(*getGfObject(), getString(kDate)) : 0;
  engine().forEach([&](GfGridAndLineBase& object) {
    auto& line = static_cast<GfValueLine&>(object);
    if (date != 0) line.set(ValueLineAttr::date, date);
    applySettings<ValueLineAttr>(kDateLineSettings, *this, change, context.client, line);
  });
  applyLabels(context, change, &getOwnFormat());
}

// One field with the line's text and font.
RyFormat& RyDateLine::getOwnFormat() {
  if (!ownFormat_) {
    ownFormat_ = std::make_unique<RyFormat>();
    ownFormat_->setKind(FormatKind::box);
    ownFormat_->setString(RyFormat::kLayoutString, u"[$00]");
    ownFormat_->setString(RyFormat::kMinFieldWidth, u"YC_OPTIMIZED");
    ownFormat_->setString(RyFormat::kFieldWrapMode, u"YC_TRIM_CHARS");
    ownFormat_->setString(RyFormat::kLeftFieldMargin, u"100");  // it keeps clear of the line
    ownFormat_->setString(RyFormat::kRightFieldMargin, u"100");
  }
  constexpr std::pair<Slot, Slot> kIntoFormat[] = {{kFontName, RyFormat::kFieldFonts},
                                                   {kFontBody, RyFormat::kFieldFontsBodies},
                                                   {kFontSize, RyFormat::kFieldFontsSizes},
                                                   {kFontColor, RyFormat::kForegroundColor},
                                                   {kText, RyFormat::kFieldTexts}};
  for (const auto& [own, ofFormat] : kIntoFormat) {
    ownFormat_->setString(ofFormat, KlBATool::quoteListItem(getString(own)));
  }
  // It can be read over a bar, too.
  const bool isPale = platform::greyOf(KlBATool::getGFCOLOR(getString(kFontColor), 0)) > 128;
  const Text ground =
      KlBATool::quoteListItem(isPale ? u"ARGB(200,0,0,0)" : u"ARGB(200,255,255,255)");
  for (const Slot slot : {RyFormat::kFieldColors, RyFormat::kFieldPatternBackgroundColors}) {
    ownFormat_->setString(slot, ground);
  }
  ownFormat_->setString(RyFormat::kFields,
                        findFieldSource(getString(kText)) ? getString(kText) : u"-1");
  return *ownFormat_;
}

// RyDateLineHandler

RyDateLineHandler::RyDateLineHandler(RyBarChart& chart)
    : ElementHandler({.type = ElementType::dateLine, .baseName = u"DateLine", .registers = true},
                     &chart.getGlobalDataHolder()),
      chart_(chart) {}

std::unique_ptr<RyAttribute> RyDateLineHandler::newElement() const {
  return std::make_unique<RyDateLine>(
      getGlobalDataHolder()->getSettingsData().getDateIniFileFormat());
}

bool RyDateLineHandler::readSettings(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  inHistograms_ = ini.readBool(u"DateLinesInHistogram", true);
  moveStepwise_ = ini.readBool(u"DateLinesMoveStepwise", false);
  return ElementHandler::readSettings(ini);
}

void RyDateLineHandler::beforeReadElements(KlBAIniFile& ini) { convertOlderDateLine(ini); }

void RyDateLineHandler::installDateLines() {
  for (RyDateLine& line : *this) {
    if (line.hasFixDate()) line.install(chart_);
  }
}

void RyDateLineHandler::showDateLine(RyDateLine& line, bool show) {
  line.hide();
  if (!show || !line.hasFixDate() || !line.isVisible()) return;
  for (const GfRect* const area : areasOfGrids(chart_, inHistograms_)) line.showIn(*area);
}

void RyDateLineHandler::showDateLines(bool show) {
  for (RyDateLine& line : *this) showDateLine(line, show);
}

void RyDateLineHandler::applyElement(RyDateLine& line, int change) {
  const bool mayHaveBecomeFixed = concerns(change, {RyDateLine::kDateField});
  if (!line.apply(chart_, change) && mayHaveBecomeFixed && line.hasFixDate()) line.install(chart_);
  if (mayHaveBecomeFixed || change == RyDateLine::kVisible) showDateLine(line, true);
  if (line.outdatesCopies(change)) renewGridCopies(chart_);
}

void RyDateLineHandler::applyToChart(RyBarChart& chart) {
  doLinesWait_ = false;
  installDateLines();
  showDateLines(true);
  renewGridCopies(chart);
}

void RyDateLineHandler::followToday() {
  for (RyDateLine& line : *this) {
    if (line.getString(RyDateLine::kDate) == kToday) applyElement(line, RyDateLine::kDate);
  }
}

void RyDateLineHandler::backupElement(RyDateLine& line) {
  line.dateBeforeMove_ = line.getString(RyDateLine::kDate);
}

void RyDateLineHandler::restoreElement(RyDateLine& line) {
  const std::optional<Text> before = std::exchange(line.dateBeforeMove_, std::nullopt);
  if (!before || *before == line.getString(RyDateLine::kDate)) return;
  line.setString(RyDateLine::kDate, *before);
  if (line.hasFixDate()) line.apply(chart_, RyDateLine::kDate);
}

std::optional<uint32_t> RyDateLineHandler::takeNextDateLineDate(int direction) {
  if (scrolledTo_ < 0 && direction < 0) scrolledTo_ = 0;
  for (int tried = 0; tried < size(); ++tried) {
    scrolledTo_ = (scrolledTo_ + direction + size()) % size();
    const RyDateLine& line = *at(scrolledTo_);
    if (line.isVisible() && line.getShownDate() != 0) return line.getShownDate();
  }
  return std::nullopt;
}

}  // namespace app
