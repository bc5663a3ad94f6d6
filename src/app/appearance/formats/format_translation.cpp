/*
 * Carries a format's slots, or just the one that has changed, into an engine format and its
 * copies. modifyGfFormat makes one FormatWriter, which suspends the engine's layout while it
 * lives, writes look, frame and data in that order, and lets the layout resume when it is
 * destroyed. Tables of settings say which slot goes to which attribute; what needs several slots
 * at once, or a value read back from the engine, has a method of its own. Order matters, since a
 * later write to the same attribute of a field replaces an earlier one.
 */
#include "app/appearance/formats/format_translation.h"

#include <algorithm>

#include "app/appearance/maps/data_mapping.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/number_text.h"
#include "app/data/field_reference.h"
#include "app/data/field_sources.h"
#include "app/elements/engine_settings.h"
#include "app/elements/highlight.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using F = RyFormat;
using EngineSource = vocabulary::PseudoField;

// The types of the fields that a setting is for.
constexpr TextView kForTexts = u"$";
constexpr TextView kForSymbols = u"@";
constexpr TextView kForAllButFillers = u"$@&";

constexpr Conversion kByName = Conversion::symbolicName;
constexpr int kUsualFontSize = 10;
// -1 stands for a value that isn't named, so 0 counts as given.
constexpr bool isGiven(int value) { return value != -1; }

using FieldSetting = Setting<FieldAttr>;

// These helpers take a row by value and return the changed copy, so that they nest inside the
// constant tables. A mapped row is written with Copies::keepMappedValue.
constexpr FieldSetting mapped(FieldSetting row) { return row.mapped = true, row; }
constexpr FieldSetting orElse(FieldSetting row, int value) { return row.otherwise = value, row; }
constexpr FieldSetting alsoAfter(FieldSetting row, Slot slot) { return row.group = slot, row; }
constexpr FieldSetting when(FieldSetting row, bool (*test)(int)) { return row.when = test, row; }
// The adjustment turns sizes below 1 into the usual one: 0 becomes 10, while 12 stays 12.
constexpr FieldSetting fontSize(FieldSetting row) {
  row.adjust = [](int size) { return size < 1 ? kUsualFontSize : size; };
  return mapped(when(row, isGiven));
}

// Each row walks its list; the fields behind the last item stay as they are.
constexpr FieldSetting kTextSettings[] = {
    {F::kFieldRotationAngles, FieldAttr::rotation},
    mapped(when({F::kFieldNoOfLines, FieldAttr::lineCount}, isNotNegative)),
    {F::kFieldPriority, FieldAttr::priority},
    orElse({F::kFieldWrapMode, FieldAttr::cutMode, kByName}, int(kUsualCutMode)),
    {F::kFieldAutoWraps, FieldAttr::wordWrap, kByName},
    when({F::kFieldLineSpacingPercentages, FieldAttr::lineSpacingPercent}, isNotNegative),
    orElse({F::kFieldPageVarIndices, FieldAttr::chartTextEntry}, kNoField),
};

// The labels of bars don't grow with their texts.
constexpr FieldSetting kGrowingTextSettings[] = {
    when({F::kFieldMaxNoOfLines, FieldAttr::maxLineCount}, isNotNegative),
};

constexpr FieldSetting kSymbolSettings[] = {
    when({F::kMinFieldHeight, FieldAttr::symbolHeight}, isGiven),
    when({F::kObjectWidth, FieldAttr::graphicWidth}, isGiven),
    when({F::kObjectHeight, FieldAttr::graphicHeight}, isGiven),
};

// Two slots feed smallestFontSize: first the font size itself, then the minimum size if it is
// positive. With size 12 and minimum 8, a field gets 12 and then 8; in the other order the minimum
// would be lost.
constexpr FieldSetting kLookSettings[] = {
    mapped({F::kFieldFonts, FieldAttr::fontName, Conversion::text}),
    mapped({F::kFieldFontsBodies, FieldAttr::fontStyle, kByName}),
    fontSize({F::kFieldFontsSizes, FieldAttr::fontSize}),
    fontSize({F::kFieldFontsSizes, FieldAttr::smallestFontSize}),
    alsoAfter(when({F::kFieldFontsMinSizes, FieldAttr::smallestFontSize}, isPositive),
              F::kFieldFontsSizes),
    mapped(
        alsoAfter(orElse({F::kFieldColors, FieldAttr::fillColor, Conversion::color}, Color::unset),
                  F::kAllFieldColor)),
    mapped(alsoAfter(
        {F::kFieldPatternBackgroundColors, FieldAttr::patternBackgroundColor, Conversion::color},
        F::kAllFieldColor)),
    mapped(
        orElse({F::kFieldFillPatterns, FieldAttr::fillPattern, kByName}, FillPattern::noPattern)),
    mapped(alsoAfter({F::kForegroundColor, FieldAttr::fontColor, Conversion::color},
                     F::kAllForegroundColor)),
    {F::kFieldHorAlignments, FieldAttr::horizontalAlignment, kByName},
    {F::kFieldVerAlignments, FieldAttr::verticalAlignment, kByName},
};

// A text field that has no extent in a direction gets no common margin there either.
struct MarginSetting {
  Slot slot;
  FieldAttr::Both<int> attribute;
  // Read back from the engine format; 0 means that a text takes no room in the direction of this
  // margin.
  FieldAttr::Both<int> extent;
};
constexpr MarginSetting kMarginSettings[] = {
    {F::kLeftFieldMargin, FieldAttr::leftMargin, FieldAttr::width},
    {F::kRightFieldMargin, FieldAttr::rightMargin, FieldAttr::width},
    {F::kTopFieldMargin, FieldAttr::topMargin, FieldAttr::lineCount},
    {F::kBottomFieldMargin, FieldAttr::bottomMargin, FieldAttr::lineCount},
};

constexpr Setting<FormatAttr> kLabelSettings[] = {
    {F::kTextLengthLimitation, FormatAttr::labelWidth, kByName},
    {F::kTextLength, FormatAttr::labelWidth, kByName},
    {F::kTextHeight, FormatAttr::labelHeight, kByName},
};

// The 3D effect has two rows. The first turns whatever it finds into raised, the second writes the
// real value over it, so they must not change places.
constexpr Setting<FormatAttr> kFrameSettings[] = {
    {RyHighlight::kFrameShape, FormatAttr::frameShape, kByName},
    // An effect that the engine refuses leaves the frame raised.
    {.slot = RyHighlight::k3DEffect,
     .attribute = FormatAttr::effect3D,
     .as = kByName,
     .adjust = [](int) { return int(Effect3D::raised); }},
    {RyHighlight::k3DEffect, FormatAttr::effect3D, kByName},
    {RyHighlight::kShowInnerFrame, FormatAttr::innerFrame, kByName},
    {RyHighlight::kShadow, FormatAttr::shadow, kByName},
    {.slot = RyHighlight::kShadowColor,
     .attribute = FormatAttr::shadowColor,
     .as = Conversion::color,
     .when = isPositive},
    {RyHighlight::kDoubleFeature, FormatAttr::doubleFrame, kByName},
};

// Pile and line width go only to formats of kind node; modifyGfFormatFrame asks each engine format
// for its kind.
constexpr Setting<FormatAttr> kNodeFrameSettings[] = {
    {.slot = RyHighlight::kLineWidth,
     .attribute = FormatAttr::lineThickness,
     .when = isNotNegative},
    {.slot = RyHighlight::kPileDepth, .attribute = FormatAttr::pileDepth, .when = isNotNegative},
    {.slot = RyHighlight::kPileSeparationColor,
     .attribute = FormatAttr::pileSeparationColor,
     .as = Conversion::color,
     .when = isPositive},
};

// One pass from a format into the engine.
class FormatWriter {
 public:
  // A new layout string resets the fields in the engine, so that change, like one of the outer
  // margins, is widened to kAllSlots here and the methods below test change_, not the argument. A
  // target without a main format must be turned away before, because its kind is read here.
  FormatWriter(RyGlobalDataHolder& holder, FormatTarget target, const RyFormat& format, int change)
      : holder_(holder),
        target_(target),
        format_(format),
        change_(change == F::kLayoutString || change == F::kAllMargins ? kAllSlots : change),
        isLabel_(target.main()->get(FormatAttr::kind) == FormatKind::layer),
        suspension_(target) {
    // Indexed by field number. The length of this list bounds the loops over fields below.
    for (int field = 0; field < format.getNoOfFields(); ++field) {
      types_.push_back(format.getFieldType(field));
    }
  }

  // The order is part of the result. The layout comes first because it resets the fields. Common
  // colours and the usual smallest font size come before kLookSettings, whose values for single
  // fields replace them. Margins come after widths and line counts, because writeMargins reads
  // both back from the engine.
  void writeLook() {
    if (change_ == kAllSlots) writeLayout();
    if (concerns(F::kMinFieldWidth, F::kTextHeight, F::kTextLength)) writeWidths();
    if (isLabel_) {
      target_.forEach([&](GfFormat& one) {
        applySettings<FormatAttr>(kLabelSettings, format_, change_, holder_.getGfClient(), one);
      });
    }
    writeCommonColor(F::kAllForegroundColor, {FieldAttr::fontColor});
    writeCommonColor(F::kAllFieldColor, {FieldAttr::fillColor, FieldAttr::patternBackgroundColor});
    writeLists(kTextSettings, kForTexts);
    if (!isLabel_) writeLists(kGrowingTextSettings, kForTexts);
    writeLists(kSymbolSettings, kForSymbols);
    if (concerns(F::kFieldFontsSizes)) writeSmallestFonts();
    writeLists(kLookSettings, kForAllButFillers);
    if (concerns(F::kDateOutputFormat)) writeDateFormats();
    writeMargins();
    if (concerns(F::kFieldTexts)) writeFixedTexts();
  }

  // Runs after writeLook, so that a source in kFields is written after the constant text that
  // writeFixedTexts may have chosen for the same field. A change to a slot that is not named here
  // ends the method at once.
  void writeData(const EngineContext& context, const FormatSetting& setting) {
    GfChart& chart = context.chart;
    if (!concerns(F::kFields, F::kFieldTexts, F::kNewBitmapFilenames, F::kBitmapFilenameFields,
                  F::kFieldCombifield))
      return;
    forEachItem(F::kNewBitmapFilenames, u"$@", [&](int field, const Text& name) {
      // A symbol field shows its bitmap anyway. A text field does so only where the setting allows
      // it for all, or where the format marks this field as combined.
      const bool shown = types_[field] == FormatFieldType::symbol || setting.bitmapsInTextFields ||
                         format_.evaluateYesNoString(F::kFieldCombifield, field);
      if (shown && !name.empty()) writeBitmap(chart, field, name);
    });
    // In the place of a data field, a symbol field may name its file.
    forEachItem(F::kBitmapFilenameFields, kForSymbols, [&](int field, const Text& item) {
      // A number such as "12" is a data field and not a file name, so it is passed over here. A
      // file name replaces the graphic that kNewBitmapFilenames may have given the field above.
      if (!item.empty() && !KlBATool::isNumericString(item, false)) writeBitmap(chart, field, item);
    });
    forEachItem(F::kFields, kForTexts, [&](int field, const Text& source) {
      writeSource(context.model, field, source, setting);
    });
    // Must follow the sources: it writes the same attribute, dataField, for fields whose source is
    // kNoField.
    if (setting.datesByTheirFormat) writeDates();
  }

 private:
  // With follow, a value goes to the main format and all copies. With keepMappedValue it goes
  // through forEachFollower, so that a copy which took this attribute of this field from data
  // keeps what it has.
  enum class Copies { follow, keepMappedValue };

  // True in a full pass, or when the changed slot is one of those given.
  bool concerns(auto... slots) const { return change_ == kAllSlots || ((change_ == slots) || ...); }

  // The value of a field type is its sign in the layout string, so the type can be looked up as a
  // character.
  bool isOneOf(TextView types, int field) const {
    return types.find(char16_t(types_[field])) != TextView::npos;
  }

  // Pairs the items of a list slot with the fields by index, up to the end of the shorter one:
  // with three items and five fields, fields 3 and 4 are not visited. Empty items inside the list
  // are visited, so each visitor has to decide what they mean.
  void forEachItem(Slot slot, TextView types, const auto& visit) const {
    if (format_.getString(slot).empty()) return;
    const std::vector<Text> items = format_.getItems(slot);
    for (int field = 0; field < std::min(std::ssize(items), std::ssize(types_)); ++field) {
      if (isOneOf(types, field)) visit(field, items[field]);
    }
  }

  // The one way by which values reach a field. kAllFields becomes the empty field name; other
  // numbers become the name that belongs to the index.
  void set(int field, const auto& attribute, const auto& value, Copies copies = Copies::follow) {
    const Text name = field == EngineProperty::kAllFields ? Text() : getFieldNameByIndex(field);
    const auto write = [&](GfFormat& one) { one.field(name).set(attribute, value); };
    copies == Copies::follow ? target_.forEach(write)
                             : target_.forEachFollower({attribute, field}, write);
  }

  // The result calls back into this writer for its explanation, so it must end before the writer
  // does. Callers keep it as a local around the engine calls it is to explain.
  ExplainedErrors explainedAs(Slot slot) const {
    return {holder_.getGfClient(), [this, slot] { return format_.explainUnusable(slot); }};
  }

  // Margins of -1 mean that the format names none. A layer then takes the default of the graphic
  // attributes; for other kinds the engine's margins stay as they are.
  void writeLayout() {
    int margins = format_.getIntWithDefault(F::kAllMargins, -1);
    if (margins == -1 && format_.getKind() == FormatKind::layer) {
      margins = holder_.getGraphicAttributesData().getBarDefaultLayerFormatMargins();
    }
    const Text& layout = format_.getLayoutString();
    // No format here has a gauge, for which the engine takes the one sign; it refuses the other.
    const Text definition = replaceAll(layout, u">", u"<");
    // Compared before the loop, because the loop overwrites the definition that is asked for here.
    // The main format gets its layout in each full pass, whereas copies get it only if it is new,
    // as the reset would cost them the values they took from data.
    const bool isNew = layout != target_.main()->get(FormatAttr::layoutDefinition);
    target_.forEach([&](GfFormat& one) {
      if (margins >= 0) one.set(FormatAttr::allMargins, margins);
      // This resets all fields, which a copy can't make up for.
      if (!layout.empty() && (isNew || &one == target_.main())) {
        const ExplainedErrors explained = explainedAs(F::kLayoutString);
        one.set(FormatAttr::layoutDefinition, definition);
      }
    });
  }

  void writeLists(std::span<const FieldSetting> rows, TextView types) {
    for (const FieldSetting& row : rows) {
      if (row.answers(change_)) writeList(row, types);
    }
  }

  // Texts are written as they stand, unless empty. Other items go through valueOf, and where that
  // answers nothing the field keeps its value. The error explanation covers the whole walk through
  // the list.
  void writeList(const FieldSetting& setting, TextView types) {
    const ExplainedErrors explained = explainedAs(setting.slot);
    const Copies copies = setting.mapped ? Copies::keepMappedValue : Copies::follow;
    forEachItem(setting.slot, types, [&](int field, const Text& item) {
      if (setting.as == Conversion::text) {
        if (!item.empty()) set(field, FieldAttr::Set<Chars>(setting.attribute.id), item, copies);
      } else if (const std::optional<int> value = setting.valueOf(item, holder_.getGfClient())) {
        set(field, FieldAttr::Set<int>(setting.attribute.id), *value, copies);
      }
    });
  }

  // Where a format names no size, a text that shrinks would do so until nobody can read it.
  void writeSmallestFonts() {
    // Fields with a size of their own are left out; kLookSettings gives them that size as the
    // smallest one. It also runs later, so a minimum size from the format still replaces the 10
    // written here.
    for (int field = 0; field < std::ssize(types_); ++field) {
      if (!isOneOf(kForTexts, field) || !format_.getString(F::kFieldFontsSizes, field).empty())
        continue;
      set(field, FieldAttr::smallestFontSize, kUsualFontSize, Copies::keepMappedValue);
    }
  }

  // In a label that is fixed to its bar, only upright texts have a width of their own. In others
  // those that name none are as wide as their contents.
  void writeWidths() {
    constexpr int kUpright = 90;
    const bool fixed = format_.isFixedToBar(F::kTextHeight) || format_.isFixedToBar(F::kTextLength);
    // True for fields that take their width from the content because the label is fixed to its
    // bar. A text rotated by 90 is the exception and may name a width.
    const auto followsBar = [&](int field) {
      return fixed && !(types_[field] == FormatFieldType::text &&
                        format_.getInt(F::kFieldRotationAngles, field) == kUpright);
    };
    // This loop covers fields for which the list below has no item; the list alone would not reach
    // them.
    for (int field = 0; field < std::ssize(types_); ++field) {
      if (!isOneOf(kForAllButFillers, field)) continue;
      if (followsBar(field) || (isLabel_ && format_.getString(F::kMinFieldWidth, field).empty())) {
        set(field, FieldAttr::width, vocabulary::FieldValue::widthOfContent);
      }
    }
    forEachItem(F::kMinFieldWidth, kForAllButFillers, [&](int field, const Text& item) {
      // Either a number or a symbolic name: "1200" gives 1200, and a name that the mapper doesn't
      // know gives -1 and is dropped.
      const int width =
          KlBATool::beginsWithDigit(item) ? toInt(item) : RyDefineMapper::getValue(item, -1);
      if (isGiven(width) && !followsBar(field)) set(field, FieldAttr::width, width);
    });
  }

  // Below the colours that single fields have.
  void writeCommonColor(Slot slot, std::initializer_list<FieldAttr::Both<int>> attributes) {
    if (!concerns(slot)) return;
    int position = 0;
    // Only the first colour in the slot counts. Without one, nothing is written and the fields
    // keep their colours.
    const Text first = KlBATool::getNextColorSubString(format_.getString(slot), position);
    if (first.empty()) return;
    const int color = holder_.getGfClient().getColorIndex(first);
    for (int field = 0; field < std::ssize(types_); ++field) {
      if (!isOneOf(kForAllButFillers, field)) continue;
      for (const auto& attribute : attributes) {
        set(field, attribute, color, Copies::keepMappedValue);
      }
    }
  }

  void writeDateFormats() {
    const auto write = [this](int field, const Text& dateFormat) {
      if (!dateFormat.empty()) set(field, FieldAttr::dateFormat, dateFormat);
    };
    // A format that holds for all fields is written once under kAllFields; otherwise each text
    // field gets its own item, and empty ones change nothing.
    const std::optional<Text> forAll = getDateFormatForAllFields(format_);
    forAll ? write(EngineProperty::kAllFields, *forAll)
           : forEachItem(F::kDateOutputFormat, kForTexts, write);
  }

  void writeDates() {
    forEachItem(F::kDateOutputFormat, kForTexts, [&](int field, const Text& dateFormat) {
      const Text& source = format_.getString(F::kFields, field);
      // Blank means neither a data source nor a fixed text. Such a field would show nothing, so
      // its date format is given the start date to work on.
      const bool isBlank = (source.empty() || toInt(source) == kNoField) &&
                           format_.getString(F::kFieldTexts, field).empty();
      if (isBlank && !dateFormat.empty()) set(field, FieldAttr::dataField, EngineSource::startDate);
    });
  }

  void writeMargins() {
    // A negative common margin counts as 0.
    const int common = std::max(format_.getInt(F::kAllFieldMargins), 0);
    if (concerns(F::kAllFieldMargins))
      set(EngineProperty::kAllFields, FieldAttr::allMargins, common);
    // The sides follow the margin for all fields, so they win over it. With a common margin of 30,
    // the items "50" and "" give 50 and 30, but the empty one gives 0 for a text whose extent is
    // 0. Fields behind the end of a list keep the common margin.
    for (const MarginSetting& side : kMarginSettings) {
      if (!concerns(F::kAllFieldMargins, side.slot)) continue;
      forEachItem(side.slot, kForAllButFillers, [&](int field, const Text& item) {
        if (!item.empty() && toInt(item) >= 0) return set(field, side.attribute, toInt(item));
        const bool hasNoExtent =
            types_[field] == FormatFieldType::text &&
            target_.main()->field(getFieldNameByIndex(field)).get(side.extent) == 0;
        set(field, side.attribute, hasNoExtent ? 0 : common);
      });
    }
  }

  void writeFixedTexts() {
    // The loop below skips empty texts, so without this step a text that was removed from the list
    // would stay in the engine.
    if (change_ == F::kFieldTexts) {  // one may have been emptied
      for (int field = 0; field < std::ssize(types_); ++field) {
        if (isOneOf(kForTexts, field)) set(field, FieldAttr::constantText, TextView());
      }
    }
    forEachItem(F::kFieldTexts, kForTexts, [&](int field, const Text& text) {
      if (!text.empty()) writeFixedText(field, withLineFeeds(text), Copies::follow);
    });
  }

  // The engine needs both the text and the source that points to it. The text goes to all copies;
  // `copies` only decides whether a source taken from data may be replaced.
  void writeFixedText(int field, TextView text, Copies copies) {
    set(field, FieldAttr::constantText, text);
    set(field, FieldAttr::dataField, EngineSource::constantText, copies);
  }

  void writeBitmap(GfChart& chart, int field, const Text& name) {
    // If no graphic is found for the name, the field keeps the one it has.
    if (const GfInclGraphic* graphic = findGraphic(holder_, chart, name)) {
      set(field, FieldAttr::graphic, graphic, Copies::keepMappedValue);
    }
  }

  // Tries a number first, then the group title, then the special sources; a source that is none of
  // these leaves the field alone. "12" makes data field 12 the source in all copies.
  void writeSource(const RyBarChart& chart, int field, const Text& source,
                   const FormatSetting& setting) {
    if (KlBATool::isNumericString(source, false)) {
      set(field, FieldAttr::dataField, toInt(source));
    } else if (source == kGroupTitleSource) {
      // Outside a group row a placeholder text is shown. In one, the given field is used, and
      // kNoField leaves the source untouched.
      if (!setting.groupTitleField) {
        writeFixedText(field, u"<Group title>", Copies::keepMappedValue);
      } else if (*setting.groupTitleField != kNoField) {
        set(field, FieldAttr::dataField, *setting.groupTitleField, Copies::keepMappedValue);
      }
    } else if (const FieldSource* const special = findFieldSource(source)) {
      // Row and column numbers are shifted back by the rows above the first one: with 3 such rows
      // the offset is -3.
      if (special->entry == EngineSource::rowNumber ||
          special->entry == EngineSource::columnNumber) {
        set(field, FieldAttr::numberOffset, -chart.rows().getRowsAboveFirst());
      }
      set(field, FieldAttr::dataField, *special->entry);
    }
  }

  RyGlobalDataHolder& holder_;
  const FormatTarget target_;
  const RyFormat& format_;
  const int change_;
  const bool isLabel_;
  // Ends with the writer, so whoever holds the writer decides when the engine lays out. Its
  // destructor may throw, and therefore the writer's may too.
  const FormatLayoutSuspension suspension_;
  std::vector<FormatFieldType> types_;
};

}  // namespace

FormatLayoutSuspension::FormatLayoutSuspension(FormatTarget target) : target_(target) {
  target_.forEach([](GfFormat& format) { format.set(FormatAttr::suspendLayout, true); });
}

// Each format is resumed in a try block of its own, so that one failure doesn't leave the others
// suspended; of several failures the last is kept. It is thrown only if no other exception has
// begun since the constructor ran: with a count of 0 then and 1 now, the stack is being unwound,
// and a second throw would end the program.
FormatLayoutSuspension::~FormatLayoutSuspension() noexcept(false) {
  std::exception_ptr failure;
  target_.forEach([&](GfFormat& format) {
    try {
      format.set(FormatAttr::suspendLayout, false);
    } catch (...) {
      failure = std::current_exception();
    }
  });
  if (failure && std::uncaught_exceptions() == errorsBefore_) std::rethrow_exception(failure);
}

void modifyGfFormat(const EngineContext& context, FormatTarget target, const RyFormat& format,
                    int change, const FormatSetting& setting) {
  if (!target.main()) return;
  FormatWriter writer(context.holder, target, format, change);
  writer.writeLook();
  // Tests the caller's change, not the widened one of the writer: a new layout string alone
  // doesn't write the frame again. The writer still lives here, so the frame falls under the same
  // suspension.
  if (setting.frame && change == kAllSlots) {
    modifyGfFormatFrame(context.client, target, *setting.frame);
  }
  writer.writeData(context, setting);
}

void modifyGfFormatWithoutDC(RyGlobalDataHolder& holder, FormatTarget target,
                             const RyFormat& format, int change) {
  // The writer is a temporary, so the layout resumes at the end of this statement.
  if (target.main()) FormatWriter(holder, target, format, change).writeLook();
}

void modifyGfFormatFrame(RyClient& client, FormatTarget target, const RyHighlight& highlight,
                         int change) {
  target.forEach([&](GfFormat& format) {
    applySettings<FormatAttr>(kFrameSettings, highlight, change, client, format);
    if (format.get(FormatAttr::kind) == FormatKind::node) {
      applySettings<FormatAttr>(kNodeFrameSettings, highlight, change, client, format);
    }
  });
}

Text withLineFeeds(TextView text) { return replaceAll(text, u"\\n", u"\n"); }

}  // namespace app
