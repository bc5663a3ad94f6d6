/*
 * Builds the columns of the grid in which the fields of a format are edited, one row for each
 * field. A column pairs a heading with a function that turns a row's FormatField into a getter and
 * a setter on the format's items for that field, so an edit goes straight into the format; only
 * the fill takes a detour through the row's own highlight. Small factories make these functions,
 * and predicates on the field's type and contents decide which cells are enabled. FormatColumns
 * then picks and orders the columns by the use of the format. The functions keep references to
 * rows, context and edited format, which must therefore outlive the columns.
 */
#include "ui/elements/formats/format_columns.h"

#include <algorithm>

#include "app/appearance/formats/table_spans.h"
#include "app/appearance/tables/tree_column.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/field_sources.h"
#include "app/model/document/project.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/controls/pickers/graphics_file.h"
#include "ui/elements/base/edit_context.h"
#include "ui/elements/base/typed_formats.h"

namespace ui {
namespace {

using app::FormatFieldType;
using app::RyFormat;
using app::RyHighlight;
using app::Slot;
using app::YCDefineContext;
using vocabulary::CutMode;
using vocabulary::kUsualCutMode;
using vocabulary::NinePoint;

using In = Column<FormatField>;
template <class T>
using Of = In::Of<T>;

// Lengths are 1/100 mm.
KlBASpinControlInfo millimetres(int most) { return {u"%.0f mm", 100, 100, 0, 100 * most}; }

// ---- The field's items in the lists of its format

Of<Text> item(Slot slot, TextView ifEmpty = {}) {
  // The setter is the stored one, unchanged, so ifEmpty is shown but not written: with u"-1" an
  // empty item reads as -1 while the format keeps its empty text. The view itself is kept, so it
  // has to point to a literal or to something else that lives as long as the column.
  return [slot, ifEmpty](FormatField& field) {
    const Value<Text> stored = text(field.format(), {slot, field.number});
    return Value<Text>{[=] {
                         const Text present = stored.get();
                         return present.empty() ? Text(ifEmpty) : present;
                       },
                       stored.set};
  };
}

Of<int> numberItem(Slot slot, std::optional<int> ifEmpty = {}) {
  return [=](FormatField& field) { return number(field.format(), {slot, field.number}, ifEmpty); };
}

Of<bool> yesNoItem(Slot slot) {
  return [=](FormatField& field) { return yesNo(field.format(), {slot, field.number}); };
}

Of<int> marginItem(Slot slot) {
  return [slot](FormatField& field) {
    // What a field leaves open falls back to the margin common to all fields, and a negative
    // common margin counts as 0.
    const int common = std::max(field.format().getInt(RyFormat::kAllFieldMargins), 0);
    return number(field.format(), {slot, field.number}, common);
  };
}

// A box that is checked where the item has one of two values.
template <class Symbol>
Of<bool> eitherItem(Slot slot, Symbol checked, Symbol unchecked) {
  return [=](FormatField& field) {
    // A third value reads as unchecked and stays stored until the box is set; from then on the
    // item holds one of the two.
    const Value<int> value = symbol(field.format(), {slot, field.number});
    return Value<bool>{[=] { return value.get() == int(checked); },
                       [=](bool on) { value.set(int(on ? checked : unchecked)); }};
  };
}

// Shows the first value alone but writes to both. With 100 and 200 stored it shows 100, and
// entering 150 makes both 150.
Of<int> both(Of<int> shown, Of<int> other) {
  return [=](FormatField& field) {
    const Value<int> first = shown(field), second = other(field);
    return Value<int>{first.get, [=](int to) { first.set(to), second.set(to); }};
  };
}

// ---- What depends on the type of a field

bool isText(FormatField& field) { return field.type() == FormatFieldType::text; }
bool isSymbol(FormatField& field) { return field.type() == FormatFieldType::symbol; }

bool isTextOrSymbol(FormatField& field) { return isText(field) || isSymbol(field); }

// The flag counts in tables only; in any other use it is ignored, even if it is stored.
bool isCombined(FormatField& field) {
  return field.owner.use().isTable() &&
         field.format().evaluateYesNoString(RyFormat::kFieldCombifield, field.number);
}

bool showsData(FormatField& field) {
  // An empty source and -1 both mean no data. The second is what the blank entry of dataFields
  // stores.
  const Text source = field.format().getString(RyFormat::kFields, field.number);
  return !source.empty() && source != u"-1";
}

// A caption shows either data or a text.
bool takesData(FormatField& field) {
  // A text stands in the way of data only while no data is chosen. In a caption, text "A" with
  // source -1 closes the data cell; with source 5 it stays open, so that the source can be taken
  // back. Combined fields take data whatever their type and text.
  const bool hasText =
      !field.format().getString(RyFormat::kFieldTexts, field.number).empty() && !showsData(field);
  return isCombined(field) || (isText(field) && !(field.owner.use().isCaption && hasText));
}

// In a tree, the signs of the first text may have pictures.
bool takesPicture(FormatField& field) {
  // The tree style is asked of the format as a whole, without a field number. Other texts of the
  // tree get no picture unless they are combined.
  return isSymbol(field) || isCombined(field) ||
         (field.owner.use().isTable() &&
          field.format().evaluateYesNoString(RyFormat::kTreeViewStyle) && isText(field) &&
          app::getDefaultCollapseFieldIndex(field.format()) == field.number);
}

// In a label that follows its bar, only upright texts have a width of their own.
bool hasOwnWidth(FormatField& field) {
  if (!field.owner.use().isLabel()) return true;
  // One of the two settings is enough for the label to count as following its bar. A symbol then
  // has no width of its own, whatever its angle.
  const RyFormat& format = field.format();
  constexpr int kUpright = 90;
  return (!format.isFixedToBar(RyFormat::kTextLength) &&
          !format.isFixedToBar(RyFormat::kTextHeight)) ||
         (isText(field) &&
          field.format().getInt(RyFormat::kFieldRotationAngles, field.number) == kUpright);
}

// 0 and 1 are the values of the choices in the "Type" column. Every type other than text reads as
// 1, and so as graphics.
Value<int> fieldType(FormatField& field) {
  return {[&field] { return isText(field) ? 0 : 1; },
          [&field](int type) {
            field.format().setFieldType(
                field.number, type == 0 ? FormatFieldType::text : FormatFieldType::symbol);
          }};
}

// Columns count from 0 within the format and from 1 for the user. The number is looked up, since a
// cell may cover several columns and the field's own number would then be off.
Text columnNumber(FormatField& field) {
  return app::toText(app::getFieldTableColumn(field.format(), field.number).column + 1);
}

// ---- Data fields

bool isOffered(const app::FieldSource& source, const FormatUse& use) {
  using Entry = vocabulary::PseudoField;
  // The group title is judged by its name, before its entry is looked at. Of the other sources a
  // line gets those for the start date, and all other uses get those for the row number.
  if (source.name == app::kGroupTitleSource) return !use.isLabel();
  return source.entry == (use.isLine() ? Entry::startDate : Entry::rowNumber);
}

Choices<Text> dataFields(const EditContext& context, const FormatUse& use) {
  const app::RyDataTableHandler& tables = context.project().getDataTableHandler();
  // The fields are read when the list is asked for, not here. The use is copied into the function,
  // but the tables are only referred to and belong to the project.
  const auto list = [&tables, use] {
    // The blank entry comes first and stores -1, which showsData takes for no data.
    std::vector<Choice<Text>> all{{{}, u"-1"}};
    for (const Choice<int>& field : listFields(tables, {})) {
      all.push_back({field.text, app::toText(field.value)});
    }
    for (const app::FieldSource& source : app::kFieldSources) {
      if (isOffered(source, use)) all.push_back({Text(source.shown), Text(source.name)});
    }
    return all;
  };
  // Finds the text for a stored value. Named sources have to be tried first, because what is left
  // is read as a number. isOffered is not asked here, so a stored source that the list leaves out
  // can still be shown by its name.
  return Choices<Text>(list, [&tables](const Text& stored) {
    if (const app::FieldSource* const source = app::findFieldSource(stored))
      return Text(source->shown);
    return tables.getFieldTextByEncryptedYcDCEntry(app::toInt(stored), {});
  });
}

// ---- Looks

Value<NinePoint> alignment(FormatField& field) {
  return {[&field] { return field.format().getAlignment(field.number); },
          [&field](NinePoint to) { field.format().setAlignment(field.number, to); }};
}

Value<FontValue> fontOf(FormatField& field) {
  const Value<Text> face = item(RyFormat::kFieldFonts)(field);
  const Value<Text> size = item(RyFormat::kFieldFontsSizes)(field);
  const Value<Text> body = item(RyFormat::kFieldFontsBodies)(field);
  // Both colours are read once, when the value is made, and serve only to show the font as it will
  // look. The setter leaves them alone; they are changed through the columns for the font colour
  // and the pattern.
  const Argb ink = color(field.format(), {RyFormat::kForegroundColor, field.number}).get();
  const Argb ground =
      color(field.format(), {RyFormat::kFieldPatternBackgroundColors, field.number}).get();
  return {[=] {
            const auto font =
                app::RyTool::inquireFontAttributesWithDefaults(face.get(), size.get(), body.get());
            return FontValue{font.name, font.size, font.style, ink, ground};
          },
          [=](const FontValue& to) {
            face.set(to.face);
            size.set(app::toText(to.size));
            body.set(
                Text(app::RyDefineMapper::getYCDefineString(YCDefineContext::fontStyle, to.style)));
          }};
}

// What a field's fill is called in a highlight.
constexpr struct {
  // Each row ties one item of the format to its counterpart in the highlight. fillOf walks the
  // rows in one direction and storeFill in the other, so a further property of the fill needs only
  // a row here.
  Slot ofFormat;
  Slot ofHighlight;
  // Replaces an empty item on the way into the highlight. The rows for data fields and maps have
  // none and hand on the empty text.
  TextView ifEmpty = {};
} kFill[] = {
    {RyFormat::kFieldColors, RyHighlight::kBackgroundColor, u"YC_BLACK"},
    {RyFormat::kFieldPatternBackgroundColors, RyHighlight::kPatternBackground, u"YC_WHITE"},
    {RyFormat::kFieldFillPatterns, RyHighlight::kFillPattern, u"YC_NO_PATTERN"},
    {RyFormat::kFieldColorFields, RyHighlight::kBackgroundColorField},
    {RyFormat::kFieldPatternBackgroundColorFields, RyHighlight::kPatternBackgroundField},
    {RyFormat::kFieldFillPatternFields, RyHighlight::kFillPatternField},
    {RyFormat::kFieldColorFieldMaps, RyHighlight::kBackgroundColorFieldMap},
    {RyFormat::kFieldPatternBackgroundColorFieldMaps, RyHighlight::kPatternBackgroundFieldMap},
    {RyFormat::kFieldFillPatternFieldMaps, RyHighlight::kFillPatternFieldMap},
};

// Loads the row's highlight afresh from the format at each call, overwriting what it held. The
// pointer leads into the FormatField, which must stay where it is while the pointer is in use.
RyHighlight* fillOf(FormatField& field) {
  for (const auto& [slot, ofHighlight, ifEmpty] : kFill) {
    const Text stored = field.format().getString(slot, field.number);
    field.fill.setString(ofHighlight, stored.empty() ? ifEmpty : TextView(stored));
  }
  return &field.fill;
}

void storeFill(FormatField& field) {
  for (const auto& row : kFill) {
    const Text& chosen = field.fill.getString(row.ofHighlight);
    // The comparison is with the stored text, not with the one that replaced it when empty. An
    // empty kFieldColors went into the highlight as YC_BLACK, so it differs here and is written
    // out as YC_BLACK, while items that are equal stay untouched.
    if (chosen != field.format().getString(row.ofFormat, field.number)) {
      field.format().replaceString(row.ofFormat, chosen, field.number);
    }
  }
}

// ---- Numbers of lines: the least follows the most, and the other way round.

Of<int> leastLines() {
  return [](FormatField& field) {
    const Value<int> least = numberItem(RyFormat::kFieldNoOfLines)(field);
    // A maximum that is not set reads as the minimum at the time the value is made. With a minimum
    // of 2 and no maximum, entering 4 finds 2 < 4 and stores 4 for both; entering 1 leaves the
    // maximum unset.
    const Value<int> most = numberItem(RyFormat::kFieldMaxNoOfLines, least.get())(field);
    // Labels and lines have no column for the maximum, so a change there must not write one that
    // the user cannot see.
    const bool hasMost = field.owner.use().isBox() || field.owner.use().isTable();
    return Value<int>{least.get, [=](int to) {
                        least.set(to);
                        if (hasMost && most.get() < to) most.set(to);
                      }};
  };
}

Of<int> mostLines() {
  return [](FormatField& field) {
    const Value<int> least = numberItem(RyFormat::kFieldNoOfLines)(field);
    const Value<int> most = numberItem(RyFormat::kFieldMaxNoOfLines, least.get())(field);
    return Value<int>{most.get, [=](int to) {
                        most.set(to);
                        // With 3 to 5 lines, entering 2 as the most lowers the least to 2 as well;
                        // entering 4 leaves it at 3.
                        if (least.get() > to) least.set(to);
                      }};
  };
}

// Both ends of the range hold for the least and for the most lines, so neither can push the other
// beyond what its own column accepts.
KlBASpinControlInfo lineLimits(const FormatUse& use) {
  const int most = use.isBox() ? 20 : use.isTable() ? 25 : 9;
  return {u"%d", 1, 1, 0, most};
}

// ---- Dates

// One format may be stored for all fields. It becomes a list when one of them gets another.
Value<Text> dateFormat(FormatField& field) {
  const Value<Text> own = item(RyFormat::kDateOutputFormat)(field);
  RyFormat& format = field.format();
  // A common format goes before the field's own item, which counts only when there is none in
  // common.
  return {[own, &format] { return app::getDateFormatForAllFields(format).value_or(own.get()); },
          [own, &format](const Text& to) {
            // The common format is first written out for each field, so that the others keep it.
            // With three fields sharing A, setting the second to B gives A, A, A and then A, B, A.
            if (const auto common = app::getDateFormatForAllFields(format)) {
              format.setItems(RyFormat::kDateOutputFormat,
                              std::vector<Text>(format.getNoOfFields(), *common));
            }
            own.set(to);
          }};
}

Choices<Text> dateFormats() {
  constexpr int kFirstDateFormat = 10521;
  std::vector<Choice<Text>> all;
  for (const Choice<Text>& one : textChoices(kFirstDateFormat).list()) {
    // Entries with equal texts could not be told apart in the list, so the first of them stays and
    // later ones are dropped.
    if (std::ranges::find(all, one.text, &Choice<Text>::text) == all.end()) all.push_back(one);
  }
  return all;
}

// ---- The columns. Which of them a format has depends on its use.

class FormatColumns {
 public:
  FormatColumns(EditContext& context, const EditedFormat& edited)
      : context_(context), edited_(edited), use_(edited.use()) {}

  // Can be called on a temporary or a moved builder only, since it gives its columns away. The
  // order of these calls, and of the calls to add within them, is the order of the columns.
  Columns<FormatField> all() && {
    addContents();
    addExtent();
    addLook();
    addSpacing();
    addTree();
    return std::move(columns_);
  }

 private:
  // The column is already built when this decides about it. The expressions passed in therefore
  // run for every use of a format and must work for those that do not show the column.
  void add(bool isShown, const In& column) {
    if (isShown) columns_.push_back(column);
  }

  // Lets the value come from a data field through a map: one slot names the field, the other the
  // map, both by the number of the format's field. Where mapping is not possible the column comes
  // back as it was.
  In mappedBy(const In& column, Slot fields, Slot maps, app::MapKind kind) const {
    if (!canBeMapped_) return column;
    return column.mappedBy([=](FormatField& field) {
      return mapping({fields, field.number}, {maps, field.number}, kind)(field.format());
    });
  }

  void addContents() {
    add(isTable_, In::shown(u"No.", columnNumber));
    add(true, In::choice<int>(u"Type", fieldType, Choices<int>({{u"Text", 0}, {u"Graphics", 1}}))
                  .editableIf([](FormatField& field) {
                    return field.owner.use().isBox() || field.owner.use().isTable();
                  })
                  .ofOneRow()
                  .width(100));
    add(isTable_, In::check(u"Text/Graphics combined", yesNoItem(RyFormat::kFieldCombifield))
                      .enabledIf(isTextOrSymbol));
    // An empty item is read as -1 so that it matches the blank entry of the list.
    add(!use_.isBox(),
        In::choice<Text>(u"Data field", item(RyFormat::kFields, u"-1"), dataFields(context_, use_))
            .enabledIf(takesData)
            .ofOneRow()
            .width(130));
    // The counterpart of takesData: data closes the text here, and in a caption a text closes the
    // data there. Unless the field is combined, one has to be emptied before the other can be set.
    add(!use_.isBox(),
        In::edit(u"Constant text", item(RyFormat::kFieldTexts))
            .enabledIf([](FormatField& field) { return isText(field) && !showsData(field); })
            .width(110));
    add(edited_.collapseMark().isShown,
        In::check(u"Multi State", yesNoItem(RyFormat::kFieldMultiStates)).enabledIf(takesPicture));
    add(isTable_, pictureFile());
  }

  In pictureFile() const {
    // Takes the context itself instead of reaching it through this: the function runs when the
    // button is pressed, and by then the builder is gone.
    const auto choose = [&context = context_](FormatField& field) {
      return chooseGraphicsFile(context.dialog, item(RyFormat::kNewBitmapFilenames)(field));
    };
    return mappedBy(In::edit(u"Graphics file name", item(RyFormat::kNewBitmapFilenames)),
                    RyFormat::kBitmapFilenameFields, RyFormat::kMapNames,
                    app::MapKind::graphicsFile)
        .refusing([&context = context_](FormatField&, const Text& typed) {
          return reasonAgainstPicture(context.dialog, typed);
        })
        .button(choose)
        .enabledIf(takesPicture)
        .width(130);
  }

  In leastLinesOfText() const {
    return In::spin(use_.isLabel() || use_.isLine() ? u"Line count" : u"Minimum line count",
                    leastLines(), lineLimits(use_))
        .enabledIf(isText);
  }
  In mostLinesOfText() const {
    return In::spin(u"Maximum line count", mostLines(), lineLimits(use_)).enabledIf(isText);
  }

  void addExtent() {
    // Limits in whole millimetres, 200 for boxes and 99 otherwise; they become 20000 and 9900 in
    // the unit of the items.
    const KlBASpinControlInfo sizes = millimetres(use_.isBox() ? 200 : 99);
    add(use_.isBox() || use_.isLabel(),
        In::spin(u"Width", numberItem(RyFormat::kMinFieldWidth), sizes)
            .enabledIf([](auto& field) { return isTextOrSymbol(field) && hasOwnWidth(field); })
            .width(90));
    // Open for graphics only, just as the line counts are open for texts only. The minimum height
    // is the one shown, and the object's height is set along with it.
    add(use_.isBox() || isTable_,
        In::spin(u"Height",
                 both(numberItem(RyFormat::kMinFieldHeight), numberItem(RyFormat::kObjectHeight)),
                 sizes)
            .enabledIf(isSymbol)
            .width(90));
    // Each use gets the minimum line count exactly once: labels here with a map, boxes and lines
    // just below without one, and tables among the spacings.
    add(use_.isLabel(), mappedBy(leastLinesOfText(), RyFormat::kFieldNoOfLinesFields,
                                 RyFormat::kFieldNoOfLinesFieldMaps, app::MapKind::number));
    add(!isTable_ && !use_.isLabel(), leastLinesOfText());
    add(use_.isBox(), mostLinesOfText());
  }

  void addLook() {
    add(true, In::sample<NinePoint>(u"Alignment", ColumnKind::position, alignment, allNinePoints())
                  .enabledIf(isTextOrSymbol));
    add(use_.isLine(), In::choice<Text>(u"Date format", dateFormat, dateFormats())
                           .typedBy(readShownDateFormat)
                           .enabledIf(isText)
                           .width(130));
    add(use_.isLabel(),
        In::spin(u"Priority", numberItem(RyFormat::kFieldPriority),
                 within(RyFormat::keyTable().at(RyFormat::kFieldPriority).limits, {}))
            .enabledIf(isText));
    add(use_.isLabel(), In::check(u"Suppress truncated text",
                                  eitherItem(RyFormat::kFieldWrapMode,
                                             CutMode::reduceFontAndSuppress, kUsualCutMode))
                            .enabledIf(isText));
    // fillOf fills the row's highlight and storeFill brings a change back. Without the second step
    // the choice would stay in the highlight and be lost at the next fillOf.
    const In pattern = In::pattern(u"Pattern", fillOf).onChange(storeFill);
    add(!use_.isLabel(), canBeMapped_ ? pattern.withMaps() : pattern);
    const auto fontColor = [](FormatField& field) {
      return color(field.format(), {RyFormat::kForegroundColor, field.number});
    };
    add(true, mappedBy(In::color(u"Font Color", fontColor), RyFormat::kForegroundColorFields,
                       RyFormat::kForegroundColorFieldMaps, app::MapKind::colorWithAlpha)
                  .enabledIf(isText));
    add(true, mappedBy(In::font(u"Font", fontOf), RyFormat::kFieldFontFields,
                       RyFormat::kFieldFontFieldMaps, app::MapKind::font)
                  .enabledIf(isText)
                  .width(120));
  }

  void addSpacing() {
    // In the same unit of 1/100 mm, so the limit of 10000 is 100.0 mm.
    const KlBASpinControlInfo margins{u"%.1f mm", 100, 10, 0, 10000};
    // The first margin is the one shown for the pair, here the left and the top one. If the two
    // differ, this is not visible until an entry makes them equal.
    const auto marginsOf = [](Slot first, Slot second) {
      return both(marginItem(first), marginItem(second));
    };
    add(isTable_, leastLinesOfText());
    add(isTable_, mostLinesOfText());
    add(isTable_, In::spin(u"Spacing", numberItem(RyFormat::kFieldLineSpacingPercentages),
                           {u"%d %%", 1, 1, 0, 500})
                      .enabledIf(isText));
    add(isTable_, In::check(u"Wrapping", eitherItem(RyFormat::kFieldAutoWraps, true, false))
                      .enabledIf(isText));
    add(use_.isLabel() || isTable_,
        In::spin(u"Hor. Margins (left/right)",
                 marginsOf(RyFormat::kLeftFieldMargin, RyFormat::kRightFieldMargin), margins));
    add(use_.isLabel() || isTable_,
        In::spin(u"Ver. Margins (top/bottom)",
                 marginsOf(RyFormat::kTopFieldMargin, RyFormat::kBottomFieldMargin), margins));
  }

  void addTree() {
    const auto marked = [](TextView heading, const EditedFormat::TreeMark& mark) {
      // The mark is a member of the edited format, not of this builder, so the reference holds for
      // as long as that format does.
      return In::check(heading, [&mark](FormatField& field) {
        return Value<bool>{
            [&field, &mark] { return field.owner.isMarked(mark, field.number); },
            [&field, &mark](bool on) { field.owner.setMarked(mark, field.number, on); }};
      });
    };
    // Whether the column exists is settled once, when the columns are built. The lock is asked
    // again for the row through its owner, so a later change of it still counts.
    add(edited_.collapseMark().isShown,
        marked(u"+/- column", edited_.collapseMark())
            .enabledIf([](FormatField& field) { return !field.owner.collapseMark().isLocked; })
            .ofOneRow());
    add(edited_.indentMark().isShown, marked(u"Indent column", edited_.indentMark()).ofOneRow());
  }

  EditContext& context_;
  const EditedFormat& edited_;
  // Must stay declared ahead of isTable_ and canBeMapped_, whose initializers read it.
  const FormatUse& use_;
  const bool isTable_ = use_.isTable();
  const bool canBeMapped_ = !use_.isBox() && !use_.isCaption;
  Columns<FormatField> columns_;
};

}  // namespace

// The builder lives for this expression only. Functions inside the columns may refer to the
// context and the edited format, but not to the builder or its members.
Columns<FormatField> formatColumns(EditContext& context, const EditedFormat& edited) {
  return FormatColumns(context, edited).all();
}

}  // namespace ui
