/*
 * Holds general settings as texts and turns them into typed answers on demand. readAll() lays
 * three sources over one another: the defaults of a group, keys of an older layout, then the
 * current keys. table() describes the current keys and gives many of them an id, by which they can
 * be reached as strings; some entries pass through to RySettingsData or straight to the
 * configuration. The getters map words to values through RyDefineMapper and colours to indexes
 * through the client, so a changed text takes effect at the next call.
 */
#include "app/settings/master_settings.h"

#include <algorithm>

#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/settings/client.h"
#include "app/settings/flag_keys.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

using Id = SettingId;

constexpr TextView kProjectSection = u"ProjectData";

// "NO" counts in any case, "YC_NO" only as written here.
bool isNoWord(TextView text) { return text == u"YC_NO" || equalIgnoringCase(text, u"NO"); }

// A name that the mapper doesn't know gives the zero value of MarkType.
MarkType markTypeNamed(TextView name) { return RyDefineMapper::getValue(name, MarkType{}); }

}  // namespace

// The owner is kept as a reference and used by most methods, so it must outlive this record.
RyMasterSettingsData::RyMasterSettingsData(RyGlobalDataHolder& owner)
    : SettingsRecord(&owner), holder_(owner) {}

SettingsTable RyMasterSettingsData::table() {
  // The two output formats live in this other record. Their accessors go through its getters and
  // setters, so there is no second copy here that could differ.
  RySettingsData& settings = holder_.getSettingsData();
  const SettingValue dateOutputFormat(
      [&settings] { return settings.getDateOutputFormat(); },
      [&settings](TextView format) { settings.setDateOutputFormat(format); });
  const SettingValue doubleOutputFormat(
      [&settings] { return settings.getDoubleOutputFormat(); },
      [&settings](TextView format) { settings.setDoubleOutputFormat(format); });
  return {
      {u"RylixSettings", generalSettings()},
      {u"LayoutAttributes",
       {
           SettingKey(u"BarPaneColor", paneColor_).reachedAs(Id::barPaneColor),
           SettingKey(u"BarPaneBorderColor", paneBorderColor_).reachedAs(Id::barPaneBorderColor),
           SettingKey(u"BarPaneAlternateColor", paneAlternateColor_)
               .reachedAs(Id::barPaneAlternateColor),
           SettingKey(u"BarSelectedRowColor", selectedRowColor_).reachedAs(Id::barSelectedRowColor),
       }},
      {u"Settings",
       {
           SettingKey(u"DateOutputFormat", dateOutputFormat).reachedAs(Id::dateOutputFormat),
           SettingKey({}, doubleOutputFormat).reachedAs(Id::doubleOutputFormat),
           SettingKey(u"BaseYear", baseYear_).readOnly(),
           SettingKey(u"ObserveDST", observeDST_).readOnly(),
       }},
  };
}

// The key belongs to a record of documents, which reads it from the configuration anew.
SettingKey RyMasterSettingsData::ofDocuments(TextView section, TextView key, TextView ifMissing) {
  // Opens the configuration anew for each access and sets the section on it. The section is
  // captured by value, since the lambda is used long after ofDocuments() has returned. The views
  // still point to the caller's characters, so pass literals or constants.
  const auto inSection = [this, section](const auto& use) {
    KlBAIniFile ini(holder_);
    ini.setSection(section);
    return use(ini);
  };
  return SettingKey({}, SettingValue(
                            [=] {
                              // Nothing is kept in this record: each read goes to the
                              // configuration. An empty text counts as missing, so "TimeUnit"
                              // without a value gives "YC_DAY".
                              const Text text =
                                  inSection([&](KlBAIniFile& ini) { return ini.readString(key); });
                              return text.empty() ? Text(ifMissing) : text;
                            },
                            [=](TextView text) {
                              // Takes effect in the configuration at once, without waiting for
                              // writeSettings().
                              inSection([&](KlBAIniFile& ini) { ini.writeString(key, text); });
                            }));
}

// Entries without an id, such as "BarArrowLinks", are reached only through the configuration.
// Those with {} for a key are the reverse: they have an id but no key to be stored under.
std::vector<SettingKey> RyMasterSettingsData::generalSettings() {
  const auto stored = [](TextView key, Text& value, int id) {
    return SettingKey(key, value).reachedAs(id);
  };
  // The tag picks the fallback within the list of mark types, so that baselines, group lines,
  // fields and nodes can each have their own.
  const auto mark = [](TextView key, Text& type, TextView tag, int id) {
    return SettingKey(key, type).ifMissing(ChoiceList::markTypes, tag).reachedAs(id);
  };
  return {
      stored(u"OutputLanguage", outputLanguage_, Id::outputLanguage)
          .ifMissing(ChoiceList::languages),
      stored(u"DateInputFormat", dateInputFormat_, Id::dateInputFormat),
      stored(u"BarChartBorder", chartBorder_, Id::barChartBorder),
      stored(u"BarNormalLink", normalLink_, Id::barNormalLink),
      stored(u"BarInterfaceLink", interfaceLink_, Id::barInterfaceLink),
      stored(u"BarCriticalLink", criticalLink_, Id::barCriticalLink),
      stored(u"BarCriticalFilter", criticalFilter_, Id::barCriticalFilter),
      stored(u"BarLinksVisible", linksVisible_, Id::barLinksVisible),
      SettingKey(u"BarArrowLinks", arrowLinks_).ifMissing(u"YES"),
      stored(u"BarInterfaceNodes", interfaceNodes_, Id::barInterfaceNodes),
      mark(u"BarBaselineMarkType", baselineMark_, u"B", Id::barBaselineMarkType),
      mark(u"BarGrouplineMarkType", grouplineMark_, u"G", Id::barGrouplineMarkType),
      mark(u"BarFieldMarkType", fieldMark_, u"F", Id::barFieldMarkType),
      mark(u"BarNodeMarkType", nodeMark_, u"N", Id::barNodeMarkType),
      stored(u"BarMarkedLink", markedLink_, Id::barMarkedLink),
      stored(u"NetNodeMoveable", netNodeMoveable_, Id::netNodeMoveable),
      stored(u"BarNodeChangeGroup", nodeChangesGroup_, Id::barNodeChangeGroup),
      SettingKey(u"BarStraightLinks", straightLinks_).ifMissing(u"NO"),
      SettingKey(u"BarDistinguishableLinks", distinguishableLinks_).ifMissing(u"NO"),

      stored(u"FontThreshold", fontThreshold_, Id::fontThreshold).readOnly(),
      stored(u"VIEZoomFactorRelative", zoomFactorRelative_, Id::zoomFactorRelative)
          .readOnly()
          .ifMissing(ChoiceList::zoomFactors),
      stored(u"UseIFTComponents", useComponents_, Id::useComponents).readOnly(),
      stored(u"StandardsIntoNewDIZ", standardsIntoNew_, Id::standardsIntoNew).readOnly(),

      stored({}, componentsInUse_, Id::componentsInUse),
      stored({}, calendarDirectory_, Id::calendarDirectory),

      ofDocuments(kProjectSection, u"TimeUnit", u"YC_DAY").reachedAs(Id::timeUnit),
      ofDocuments(kProjectSection, u"TimeUnitsPerStep", u"1").reachedAs(Id::timeUnitsPerStep),
      ofDocuments(kBarParameterSection, u"MoveNodeAlways", {}).reachedAs(Id::moveNodeAlways),
      ofDocuments(kBarParameterSection, u"AutoTimescalingPlus25Percent", u"NO")
          .reachedAs(Id::autoTimescalingPlus25Percent),
  };
}

// The order decides who wins: older keys override the defaults, and current keys override both. If
// "ShowLogic" has turned linksVisible_ to "NO", a "BarLinksVisible" that is present still has the
// last word.
void RyMasterSettingsData::readAll(KlBAIniFile& ini, MasterSettingsGroup group) {
  setDefaults(group);
  importOlderKeys(ini);
  readSettings(ini);
}

// Sets only the members of the given group and leaves the others as they are. The relative zoom
// factor belongs to two groups, control and document, and gets the same value in both.
void RyMasterSettingsData::setDefaults(MasterSettingsGroup group) {
  switch (group) {
    case MasterSettingsGroup::control:
      holder_.getSettingsData().setDateOutputFormat(u"DD.MM.YY");
      dateInputFormat_ = u"DD.MM.YY hh:mm:ss";
      baseYear_ = -1;
      observeDST_ = true;
      zoomFactorRelative_ = u"25%";
      calendarDirectory_ = holder_.getWorkingDirectory(false);
      // The only place here that takes this back to "NO"; noteComponents() just raises it.
      componentsInUse_ = u"NO";
      break;
    case MasterSettingsGroup::document:
      netNodeMoveable_ = nodeChangesGroup_ = u"YES";
      useComponents_ = standardsIntoNew_ = u"NO";
      fontThreshold_ = u"4 pt";
      zoomFactorRelative_ = u"25%";
      baselineMark_ = grouplineMark_ = u"YC_SURROUND_INSIDE";
      nodeMark_ = u"YC_SURROUND";
      fieldMark_ = u"YC_PRESSED_BUTTON";
      netNodeMark_ = u"YC_PICKMARKS";
      // Style, width and colour, in the order in which getLineAppearance() takes them apart.
      markedLink_ = u"YC_SOLID,2,RGB(0,0,255)";
      break;
    case MasterSettingsGroup::layout:
      outputLanguage_ = u"YC_ENGLISH";
      normalLink_ = u"YC_SOLID,1,RGB(0,0,0)";
      interfaceLink_ = u"YC_DOTTED,1,RGB(0,0,0)";
      criticalLink_ = u"YC_SOLID,2,RGB(255,0,0)";
      linksVisible_ = u"YES";
      interfaceNodes_ = u"NO";
      chartBorder_ = netChartBorder_ = u"YC_NONE,1,RGB(0,0,0)";
      // Both chart kinds start from the client's window colour, turned into text because colours
      // are kept as texts here.
      paneColor_ = netPaneColor_ = KlBATool::getColorString(RyClient::kWindowColor);
      paneBorderColor_ = u"RGB(0,0,0)";
      criticalFilter_ = paneAlternateColor_ = selectedRowColor_ = Text();
      break;
  }
}

// Reads keys of an older layout into the same members that table() uses. The table built here
// serves for reading alone, so these keys are not written back from it.
void RyMasterSettingsData::importOlderKeys(KlBAIniFile& ini) {
  const auto mark = [](TextView key, Text& type, TextView tag) {
    return SettingKey(key, type).ifMissing(ChoiceList::markTypes, tag);
  };
  // Such a key can only take away: a text that isn't a yes sets the value to "NO", while a yes
  // leaves it as it was. An older yes therefore can't undo a "NO" that is already there.
  const auto switchesOff = [](TextView key, Text& value) {
    return SettingKey(key, SettingValue([&value] { return value; },
                                        [&value](TextView read) {
                                          if (!KlBATool::evaluateYesString(read)) value = u"NO";
                                        }));
  };
  const SettingsTable older = {
      {u"LayoutAttributes",
       {
           switchesOff(u"ShowLogic", linksVisible_),
           switchesOff(u"AllowNodeRowChanges", nodeChangesGroup_),
       }},
      {u"GraphicAttributes",
       {
           mark(u"NODNodeMarkType", nodeMark_, u"N"),
           mark(u"NODFieldMarkType", netFieldMark_, u"F"),
           mark(u"BOXFieldMarkType", fieldMark_, u"F"),
           mark(u"BOXBoxMarkType", baselineMark_, u"B"),
           mark(u"GRPBoxMarkType", grouplineMark_, u"G"),
           SettingKey(u"CLIFontThreshold", fontThreshold_).ifMissing(ChoiceList::fontThresholds),
           SettingKey(u"VIEZoomFactorRelative", zoomFactorRelative_)
               .ifMissing(ChoiceList::zoomFactors),
           SettingKey(u"OutputLanguage", outputLanguage_),
       }},
  };
  readTable(ini, older);
  // Must follow readTable(), which may have just filled nodeMark_. It replaces whatever
  // setDefaults() gave the net chart's mark; a "BarNodeMarkType" read later changes nodeMark_
  // alone.
  netNodeMark_ = nodeMark_;
  importOlderBorder(ini);
}

// Joins three separate keys into one line text for both chart kinds. Thickness 2 and colour 5 with
// an existing border give "YC_SOLID,2,5".
void RyMasterSettingsData::importOlderBorder(KlBAIniFile& ini) {
  ini.setSection(u"GraphicAttributes");
  const int color = ini.readInt(u"CHABorderColor", -1);
  const int thickness = ini.readInt(u"CHABorderThickness", -1);
  // -1 marks a missing key. Unless both numbers are there, the border keeps the value it had
  // before.
  if (color < 0 || thickness < 0) return;
  // Without the existence key the border is stored as "YC_NONE", but its thickness and colour are
  // kept.
  const Text style = ini.readBool(u"CHABorderExistence", false) ? u"YC_SOLID" : u"YC_NONE";
  // The colour goes in as a bare number, not as "RGB(...)"; getLineAppearance() tells the two
  // apart.
  chartBorder_ = netChartBorder_ = style + u',' + toText(thickness) + u',' + toText(color);
}

// The section argument is not used, as the table names its own sections.
void RyMasterSettingsData::readSettings(KlBAIniFile& ini, TextView) {
  SettingsRecord::readSettings(ini);
  // Has to come before the next line, which may copy this value. With an empty baseline mark and
  // "YC_NO_MARK" for group lines, both end as "YC_SURROUND_INSIDE".
  if (baselineMark_.empty()) baselineMark_ = u"YC_SURROUND_INSIDE";
  // A group line can't be without a mark unless the baseline is: "YC_NO_MARK" gives way to the
  // baseline's mark, whatever that is.
  if (grouplineMark_.empty() || grouplineMark_ == u"YC_NO_MARK") grouplineMark_ = baselineMark_;
  noteComponents();
}

void RyMasterSettingsData::writeSettings(KlBAIniFile& ini, TextView) { writeAll(ini); }

// The base class stores the text first, since noteComponents() looks at the stored value and not
// at the argument.
void RyMasterSettingsData::setStringValue(int id, TextView text) {
  SettingsRecord::setStringValue(id, text);
  if (id == Id::useComponents) noteComponents();
}

// Works as a latch: once useComponents_ has been a yes, componentsInUse_ stays "YES" even if the
// former is later set to "NO".
void RyMasterSettingsData::noteComponents() {
  if (KlBATool::evaluateYesString(useComponents_)) componentsInUse_ = u"YES";
}

// The one exception is on unless it says no, so even an empty text counts as on. The others are on
// only for a text that evaluateYesString() accepts. They are fetched by id, so this also works for
// entries that ofDocuments() reads from the configuration.
bool RyMasterSettingsData::isSwitchOn(int id) const {
  return id == Id::standardsIntoNew ? !isNoWord(standardsIntoNew_)
                                    : KlBATool::evaluateYesString(getStringValue(id));
}

// An unknown language name gives the zero value of DateLanguage.
DateLanguage RyMasterSettingsData::getGenOutputLanguage() const {
  return RyDefineMapper::getValue(outputLanguage_, DateLanguage{});
}

// The text, such as "4 pt", is looked up as a whole in the mapper and not parsed as a number; 0
// stands for one it doesn't know.
int RyMasterSettingsData::getFontThreshold() const {
  return RyDefineMapper::getValue(fontThreshold_, 0);
}

// Any kind other than the bar chart gets the net chart's mark.
MarkType RyMasterSettingsData::getNodeMarkType(ChartKind kind) const {
  return markTypeNamed(kind == ChartKind::bar ? nodeMark_ : netNodeMark_);
}

MarkType RyMasterSettingsData::getFieldMarkType(ChartKind kind) const {
  return markTypeNamed(kind == ChartKind::bar ? fieldMark_ : netFieldMark_);
}

MarkType RyMasterSettingsData::getBarBaselineMarkType() const {
  return markTypeNamed(baselineMark_);
}

MarkType RyMasterSettingsData::getBarGrouplineMarkType() const {
  return markTypeNamed(grouplineMark_);
}

// Follows "BarLinksVisible", and before that an older "ShowLogic" that was off.
bool RyMasterSettingsData::getBarLinksVisibleFlag() const {
  return KlBATool::evaluateYesString(linksVisible_);
}

bool RyMasterSettingsData::getBarInterfaceNodesFlag() const {
  return KlBATool::evaluateYesString(interfaceNodes_);
}

// Takes apart a text such as "YC_SOLID,2,RGB(0,0,255)": the style is looked up by name, the width
// is 2, and the rest is the colour. The position moves on with each call, so the three steps must
// stay separate statements in this order.
LineAppearance RyMasterSettingsData::getLineAppearance(TextView text) const {
  int position = 0;
  const int style = RyDefineMapper::getValue(KlBATool::getNextSubString(text, position), 0);
  const int width = toInt(KlBATool::getNextSubString(text, position));
  // The colour has commas of its own, so it takes all that remains; the next part alone would be
  // "RGB(0".
  const TextView color = KlBATool::getRemainingSubStrings(text, position);
  // A border that came from older keys has an index in place of a colour.
  const bool isIndex = KlBATool::isNumericString(color, false);
  // For "YC_SOLID,2,5" the 5 is used as the index directly, while "RGB(0,0,255)" is resolved by
  // the client.
  return {style, width, isIndex ? toInt(color) : holder_.getGfClient().getColorIndex(color)};
}

LineAppearance RyMasterSettingsData::getLinkAppearance(LinkAppearanceKind kind) const {
  switch (kind) {
    case LinkAppearanceKind::marked:
      return getLineAppearance(markedLink_);
    case LinkAppearanceKind::critical:
      return getLineAppearance(criticalLink_);
    case LinkAppearanceKind::interface:
      return getLineAppearance(interfaceLink_);
    // Any kind without a line of its own is drawn as a normal link.
    default:
      return getLineAppearance(normalLink_);
  }
}

LineAppearance RyMasterSettingsData::getChartBorderAppearance(ChartKind kind) const {
  return getLineAppearance(kind == ChartKind::bar ? chartBorder_ : netChartBorder_);
}

// Resolved on each call and not cached, so a new colour text or a change in the client's colours
// shows at once.
int RyMasterSettingsData::getPaneColorIndex(ChartKind kind) const {
  return holder_.getGfClient().getColorIndex(kind == ChartKind::bar ? paneColor_ : netPaneColor_);
}

int RyMasterSettingsData::getPaneBorderColorIndex() const {
  return holder_.getGfClient().getColorIndex(paneBorderColor_);
}

// The default is an empty text, which is handed to the client like any other.
int RyMasterSettingsData::getPaneAlternateColorIndex() const {
  return holder_.getGfClient().getColorIndex(paneAlternateColor_);
}

int RyMasterSettingsData::getSelectedRowColorIndex() const {
  return holder_.getGfClient().getColorIndex(selectedRowColor_);
}

}  // namespace app
