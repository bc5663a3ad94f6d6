/*
 * Turns the parameter record into rows of key and value that work in both directions. The helpers
 * pair a writer with a parser, both holding a reference to one member, and table() gathers these
 * rows with the flags and the field roles by section. Reading goes through that table first, then
 * adjusts the editing extensions by the flags just read, then passes the configuration to the
 * scheduling and highlight parts. Writing takes the same path without the adjustment.
 */
#include "app/settings/parameters.h"
#include "app/base/texts/number_text.h"

#include <algorithm>
#include <limits>

#include "app/elements/highlight.h"
#include "app/settings/flag_keys.h"
#include "app/settings/keywords.h"
#include "app/settings/resource_scheduling.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

constexpr TextView kTrackingSpaceSection = u"TrackingSpaceHighlight";
constexpr TextView kNoEditor = u"RY_NO_EDITOR";
constexpr TextView kNodeClick = u"RY_NODE_DBL_CLICKED";
constexpr TextView kTableClick = u"RY_TABLE_DBL_CLICKED";

constexpr Keyword<RelationType> kRelationTypeWords[] = {
    {RelationType::successorList, u"SUCCESSOR_LIST"},
    {RelationType::predecessorList, u"PREDECESSOR_LIST"},
    {RelationType::pairs, u"PRED_SUCC_PAIR"},
};

// The first two letters must differ from word to word, since structureTypeOf looks no further.
constexpr Keyword<StructureType> kStructureTypeWords[] = {
    {StructureType::level, u"LEVEL"},
    {StructureType::parentChild, u"PARENT-CHILD"},
    {StructureType::hierarchy, u"HIERARCHY"},
};

bool mentions(TextView text, TextView word) { return text.find(word) != text.npos; }

SettingValue asRelationType(RelationType& type) {
  return {[&type] { return Text(wordOf(kRelationTypeWords, type, u"NO")); },
          [&type](TextView word) {
            type = valueOfWord(kRelationTypeWords, inCapitals(word), RelationType::none);
          }};
}

// The first two characters tell: a number, or the start of a word.
StructureType structureTypeOf(TextView text) {
  const TextView start = text.substr(0, 2);
  // Relies on toInt giving 0 for letters: "2" becomes the type with that value, "PA" falls through
  // to parentChild, and "0" or a single letter ends as none.
  if (const int number = toInt(start)) return static_cast<StructureType>(number);
  for (const auto& [type, word] : kStructureTypeWords) {
    if (equalIgnoringCase(start, word.substr(0, 2))) return type;
  }
  return StructureType::none;
}

SettingValue asStructureType(StructureType& type) {
  return {[&type] { return Text(wordOf(kStructureTypeWords, type, u"NO")); },
          [&type](TextView text) { type = structureTypeOf(text); }};
}

// In apostrophes, or as its code.
SettingValue asCharacter(char16_t& character) {
  // A tab is written as 9, a semicolon in apostrophes. These keep digits apart from codes: '5' is
  // the digit itself, a bare 5 the control character with that code.
  return {[&character] {
            const bool isControl = character < u' ' || (character >= 0x7F && character < 0xA0);
            return isControl ? toText(int{character}) : Text{u'\'', character, u'\''};
          },
          [&character](TextView text) {
            const bool quoted = text.size() > 1 && text.front() == u'\'';
            character = quoted ? text[1] : static_cast<char16_t>(toInt(text));
          }};
}

SettingValue asShortNumber(int16_t& number) {
  return {[&number] { return toText(int{number}); },
          [&number](TextView text) { number = static_cast<int16_t>(toInt(text)); }};
}

// Both bits give "RY_NODE_DBL_CLICKED,RY_TABLE_DBL_CLICKED". On reading, each word is looked for
// on its own, so their order and separator don't matter, and a text with neither, such as
// RY_NO_EDITOR, clears both.
SettingValue asDialogCallers(EditDialogCaller& callers) {
  using enum EditDialogCaller;
  return {[&callers] {
            if (!has(callers, table)) return Text(has(callers, diagram) ? kNodeClick : kNoEditor);
            return (has(callers, diagram) ? Text(kNodeClick) + u',' : Text()) + Text(kTableClick);
          },
          [&callers](TextView text) {
            callers = (mentions(text, kNodeClick) ? diagram : none) |
                      (mentions(text, kTableClick) ? table : none);
          }};
}

// The lambdas keep click as a view, so its text must outlive the setting; the callers pass
// literals. A missing key counts as the click word and so lets the dialog open.
SettingKey dialogSetting(TextView key, bool& opens, TextView click) {
  const SettingValue value([&opens, click] { return Text(opens ? click : kNoEditor); },
                           [&opens, click](TextView text) { opens = mentions(text, click); });
  return SettingKey(key, value).ifMissing(click);
}

SettingValue asOverlapPosition(OverlapLayerPosition& position) {
  return {[&position] {
            const TextView name =
                RyDefineMapper::getYCDefineString(YCDefineContext::border, position);
            return name.empty() ? toText(static_cast<int>(position)) : Text(name);
          },
          [&position](TextView text) {
            const int number = toInt(text);
            position = OverlapLayerPosition{number ? number : RyDefineMapper::getValue(text, 0)};
          }};
}

// "30s", "5h"; minutes without a unit.
int millisecondsOf(TextView period) {
  const std::size_t letter = period.find_first_of(u"smh");
  const char16_t unit = letter == period.npos ? u'm' : period[letter];
  // In 64 bits, so that the product is clamped before it can overflow a 32-bit int: "600h" is
  // 2,160,000,000 ms and ends as 2,147,483,647, while "10" is ten minutes, 600,000 ms.
  const int64_t factor = unit == u's' ? 1000 : unit == u'h' ? 3'600'000 : 60'000;
  using Limits = std::numeric_limits<int>;
  return static_cast<int>(
      std::clamp<int64_t>(toInt(period) * factor, Limits::min(), Limits::max()));
}

// "YES:3". Without a colon the value says nothing.
SettingValue asFlagAndNumber(bool& flag, int& number, int (*numberOf)(TextView)) {
  // "NO:5" clears the flag and hands "5" to numberOf, "1:5" sets the flag, and ":5" leaves it as
  // it is while still changing the number. A prefix other than YES or 1 clears it.
  return {[&flag, &number] { return (flag ? u"YES:" : u"NO:") + toText(number); },
          [&flag, &number, numberOf](TextView text) {
            const std::size_t colon = text.find(u':');
            if (colon == text.npos) return;
            const TextView prefix = text.substr(0, colon);
            if (!prefix.empty()) flag = prefix == u"YES" || prefix == u"1";
            number = numberOf(text.substr(colon + 1));
          }};
}

bool isEditingExtension(const FlagKey& key) {
  return key.rule == FlagKey::Rule::extension || key.rule == FlagKey::Rule::readOnlyExtension;
}

// Flags of the extension rule are write-only here because readEditingExtensions reads their keys
// under conditions of its own. With unlessInitial, a flag that starts as true is left out while it
// is YES.
SettingKey settingOfFlag(const FlagKey& key, bool& flag) {
  SettingKey setting(key.key, flag);
  switch (key.rule) {
    case FlagKey::Rule::readOnly:
      return std::move(setting).readOnly();
    case FlagKey::Rule::older:
      return std::move(setting).older();
    case FlagKey::Rule::writeOnly:
    case FlagKey::Rule::extension:
      return std::move(setting).writeOnly();
    case FlagKey::Rule::unlessInitial:
      return std::move(setting).omittedWhen(key.initial ? u"YES" : u"NO");
    default:
      return setting;
  }
}

}  // namespace

RyParameterData::RyParameterData(KlBAGlobalDataHolder* owner)
    : FieldReferringRecord(owner),
      resourceScheduling_(std::make_unique<ResSchedSettings>()),
      trackingSpace_(std::make_unique<RyHighlight>(HighlightKind::histogram)) {
  // These defaults must stand before the first read. Fields start as kFieldNotConfigured, which
  // lets connectToDataDefinition fill them from the table's slots.
  for (const FlagKey& key : flagKeys()) flag(key.flag) = key.initial;
  fields_.fill(kFieldNotConfigured);
  trackingSpace_->setName(u"TrackingSpace");
  trackingSpace_->setString(RyHighlight::kBackgroundColor, u"YC_RED");
  trackingSpace_->setString(RyHighlight::kFillPattern, u"HatchStyle10Percent");
  trackingSpace_->setString(RyHighlight::kPatternBackground, u"ARGB(111,255,255,160)");
}

RyParameterData::~RyParameterData() = default;

// The field references come last: they win over their older keys.
SettingsTable RyParameterData::table() {
  std::vector<SettingKey> fields;
  for (int role = 0; role < kPseudoFields; ++role) {
    fields.emplace_back(kPseudoFieldKeys[role], fields_[role]);
  }
  // The general and bar flags stand before barSettings, because its older routing key checks a
  // flag that has to be read by then.
  return {
      {kParameterSection, flagSettings(kParameterSection)},
      {kParameterSection, generalSettings()},
      {kBarParameterSection, flagSettings(kBarParameterSection)},
      {kBarParameterSection, barSettings()},
      {kResourceSchedulingSection, flagSettings(kResourceSchedulingSection)},
      {kFieldSection, std::move(fields)},
  };
}

std::vector<SettingKey> RyParameterData::flagSettings(TextView section) {
  std::vector<SettingKey> settings;
  for (const FlagKey& key : flagKeys()) {
    // Flags of the readOnlyExtension rule are read by readEditingExtensions alone. Those of
    // withText get no row here either; barSettings builds rows that hold a flag together with a
    // number.
    const bool hasRow =
        key.rule != FlagKey::Rule::withText && key.rule != FlagKey::Rule::readOnlyExtension;
    if (key.section == section && hasRow) settings.push_back(settingOfFlag(key, flag(key.flag)));
  }
  return settings;
}

std::vector<SettingKey> RyParameterData::generalSettings() {
  const SettingValue formatsFactor([this] { return toText(formatsMMFactor_); },
                                   [this](TextView text) {
                                     const int factor = toInt(text);
                                     // A factor such as 10 is ignored and the present one stays.
                                     if (factor == 1 || factor == 100) formatsMMFactor_ = factor;
                                   });
  // The group and node dialogs share their words but not their default: without the key, groups
  // have no editor, and nodes open theirs on a double click in the diagram.
  return {
      SettingKey(u"OLEDragMode", asShortNumber(dragMode_)),
      SettingKey(u"OLEDropMode", asShortNumber(dropMode_)),
      SettingKey(u"OLEDragWithPhantom", dragWithPhantom_),
      SettingKey(u"OLEDragWithMouseCursor", dragWithMouseCursor_),
      SettingKey(u"TableDCIndexForMaindata", tableIndexes_[static_cast<int>(TableKind::mainData)]),
      SettingKey(u"TableDCIndexForRelation", tableIndexes_[static_cast<int>(TableKind::relation)]),
      SettingKey(u"YCLogFile", logFile_),
      SettingKey(u"AutoscrollSensitivity", autoscrollSensitivity_),
      SettingKey(u"AutoscrollElapseTime", autoscrollElapseTime_),
      SettingKey(u"TooltipDuration", tooltipDuration_),
      SettingKey(u"TooltipPointerDuration", tooltipPointerDuration_),
      SettingKey(u"TooltipChangeDuration", tooltipChangeDuration_),
      SettingKey(u"NumberOfNodesPartialLoadUpdate", nodesPerPartialUpdate_),
      SettingKey(u"ShowGroupEditDialog", asDialogCallers(groupDialogCaller_)).ifMissing(kNoEditor),
      SettingKey(u"ShowNodeEditDialog", asDialogCallers(nodeDialogCaller_)).ifMissing(kNodeClick),
      dialogSetting(u"ShowLinkEditDialog", linkOpensDialog_, u"RY_LINK_DBL_CLICKED"),
      dialogSetting(u"ShowTimeScaleEditDialog", timeScaleOpensDialog_, u"RY_TIMESCALE_DBL_CLICKED"),
      SettingKey(u"DataDelimiter", asCharacter(dataDelimiter_)).ifMissing(u"';'"),
      SettingKey(u"RelationType", asRelationType(relationType_)).ifMissing(u""),
      SettingKey(u"StructureType", asStructureType(structureType_)).ifMissing(u""),
      SettingKey(u"StructureCodeDelimiters", structureCodeDelimiters_),
      SettingKey(u"ArrowKeyMode", arrowKeyMode_),
      SettingKey(u"ArrowKeyStepSizeMultiplier", arrowKeyStepSizeMultiplier_),
      SettingKey(u"FormatsMMFactor", formatsFactor),

      SettingKey(u"LinkPredecessorFieldID1", field(PseudoField::predecessor)).older(),
      SettingKey(u"LinkPredecessorFieldID2", field(PseudoField::secondPredecessor)).older(),
      SettingKey(u"LinkPredecessorFieldID3", field(PseudoField::thirdPredecessor)).older(),
      SettingKey(u"LinkSuccessorFieldID1", field(PseudoField::successor)).older(),
      SettingKey(u"LinkSuccessorFieldID2", field(PseudoField::secondSuccessor)).older(),
      SettingKey(u"LinkSuccessorFieldID3", field(PseudoField::thirdSuccessor)).older(),
      SettingKey(u"LinkTypeFieldID", field(PseudoField::linkType)).older(),
      SettingKey(u"CalendarFieldID", field(PseudoField::calendar)).older(),
      SettingKey(u"NodeTooltipTextFieldID", field(PseudoField::tooltipText)).older(),
      SettingKey(u"StructureCodeFieldID", field(PseudoField::structureCode)).readOnly(),
      SettingKey(u"FieldIDForLayoutInfos", field(PseudoField::layoutInfos))
          .readOnly()
          .ifMissing(u"-1"),
  };
}

std::vector<SettingKey> RyParameterData::barSettings() {
  // The older key can switch special routing on but not off: once the flag is true, its text isn't
  // looked at.
  bool& specialRouting = flag(ParameterFlag::specialLinkRouting);
  const SettingValue olderRouting([] { return Text(); },
                                  [&specialRouting](TextView text) {
                                    if (!specialRouting) SettingValue(specialRouting).parse(text);
                                  });
  // The update period has to stay read-only, since its text can't be turned back: "YES:30s" stores
  // 30,000, which would be written as "YES:30000" and then read as minutes.
  return {
      SettingKey(
          u"OptimizeTimeScaleStartEnd",
          asFlagAndNumber(flag(ParameterFlag::optimizeTimeScaleStartEnd), timeScaleMargin_, toInt)),
      SettingKey(u"UpdateProjectConfirmationAndPeriod",
                 asFlagAndNumber(flag(ParameterFlag::updateProjectConfirmationAndPeriod),
                                 updatePeriod_, millisecondsOf))
          .readOnly(),
      SettingKey(u"OverlapLayerName", overlapLayerName_).ifMissing(u""),
      SettingKey(u"OverlapLayerPosition", asOverlapPosition(overlapLayerPosition_)),
      SettingKey(u"BARHistoSeparationLineColor", histogramLineColor_),
      SettingKey(u"PhantomLayerHeight", phantomLayerHeight_),
      SettingKey(u"LinkDrawingPriority", linkDrawingPriority_),
      SettingKey(u"NotchingThreshold", notchingThreshold_),

      SettingKey(u"VendrixLinkRouting", olderRouting).older(),
      SettingKey(u"StartFieldID1ForNewNodes", field(PseudoField::start)).older(),
      SettingKey(u"StartFieldID2ForNewNodes", field(PseudoField::secondStart)).older(),
      SettingKey(u"EndFieldID1ForNewNodes", field(PseudoField::finish)).older(),
      SettingKey(u"EndFieldID2ForNewNodes", field(PseudoField::secondFinish)).older(),
      SettingKey(u"DurationFieldIDForNewNodes", field(PseudoField::duration)).older(),
      SettingKey(u"LayerHyperlinkFieldID", field(PseudoField::hyperlink)).older(),
  };
}

// The table comes first, since readEditingExtensions decides by flags read there and overrides
// some of them. The section argument has no effect.
void RyParameterData::readSettings(KlBAIniFile& ini, TextView) {
  SettingsRecord::readSettings(ini);
  readEditingExtensions(ini);
  resourceScheduling_->read(ini);
  trackingSpace_->readSettings(ini, kTrackingSpaceSection);
}

// Those that are named one by one wait for the application to switch editing on.
void RyParameterData::readEditingExtensions(KlBAIniFile& ini) {
  const bool oneByOne = getFlag(ParameterFlag::individualExtensions);
  // Needs the extended behaviour plus either the choice one by one or at least one in-place
  // editor; otherwise the flags stay as the table left them.
  if (!getFlag(ParameterFlag::extendedEditingBehaviour) ||
      !(oneByOne || isAnySpecialInplaceEditingFlagEnabled())) {
    return;
  }
  ini.setSection(kParameterSection);
  for (const FlagKey& key : flagKeys()) {
    // One by one, the flag's present value is the default for a missing key. Otherwise the
    // configuration isn't asked: the extensions all go on, and the write-only flags with them.
    if (isEditingExtension(key))
      flag(key.flag) = !oneByOne || ini.readBool(key.key, flag(key.flag));
    if (key.rule == FlagKey::Rule::writeOnly && !oneByOne) flag(key.flag) = true;
  }
}

void RyParameterData::writeSettings(KlBAIniFile& ini, TextView) {
  // Asked before the record is written, so that the parts below go by the state at the start,
  // whatever writing does to the mark.
  const bool withRecord = isModified();
  SettingsRecord::writeSettings(ini);
  if (withRecord) resourceScheduling_->write(ini);
  trackingSpace_->writeSettings(ini, kTrackingSpaceSection, withRecord);
}

// Marks the record in advance, because changes made through the reference go unnoticed here. The
// scheduling part is written only with a marked record, so fetch the reference anew for later
// changes instead of keeping it.
ResSchedSettings& RyParameterData::changeResSchedSettings() {
  setModified(true);
  return *resourceScheduling_;
}

// Tells whether the flag changed; an equal value leaves the record unmarked. isFlag has to come
// first, as it keeps unknown flags from reaching flag().
bool RyParameterData::setFlag(ParameterFlag which, bool value) {
  if (!isFlag(which) || flag(which) == value) return false;
  change(flag(which), value);
  return true;
}

bool RyParameterData::isAnySpecialInplaceEditingFlagEnabled() const {
  return getFlag(ParameterFlag::barShowInPlaceEditorOnTable) ||
         getFlag(ParameterFlag::barShowInPlaceEditorOnNode) ||
         getFlag(ParameterFlag::barShowInPlaceEditorOnGroupTable) ||
         getFlag(ParameterFlag::barShowInPlaceEditorOnGroupNode);
}

}  // namespace app
