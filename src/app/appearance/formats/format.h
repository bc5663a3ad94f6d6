#pragma once

#include <optional>

#include "app/appearance/formats/layout_string.h"
#include "app/elements/attribute.h"
#include "app/elements/engine_copies.h"
#include "vocabulary/format.h"
#include "vocabulary/nine_point.h"

namespace app {

class RyInterface;

// A format in another element's sections, as a layer's, doesn't write the keys of tables and nodes.
enum class FormatKeys { complete, embedded };

// What a new field starts with.
enum class NewField {
  plain,
  copyOfReference,      // type and all values
  geometryOfReference,  // type, width and table columns
};

struct FieldInsertion {
  FieldPosition position;
  int reference;
  NewField content = NewField::plain;
  Numbering numbering = Numbering::inOrder;
  bool separatorsVisible = false;  // for all fields
};

// The fields of a bar's label, a table row, a box or a line: where they stand (see
// layout_string.h), what they show and how they look. format_translation.h takes it into the
// engine.
class RyFormat : public RyAttribute {
 public:
  enum : Slot {
    kModificationAllowed = 0,
    kLayoutString = 1,
    kAllMargins = 2,
    kAllFieldMargins = 3,
    kTextLengthLimitation = 6,
    kNoOfTableColumns = 7,
    kTextHeight = 8,
    kTextLength = 9,
    kCollapseField = 10,
    kIndentField = 11,
    kIndentWidth = 12,
    kAllForegroundColor = 13,
    kAllFieldColor = 14,
    kAllForegroundColorField = 15,
    kAllFieldColorField = 16,
    kSymbolFieldMap = 18,
    kAllForegroundColorFieldMap = 19,
    kAllFieldColorFieldMap = 20,

    // Comma lists: item i belongs to field i.
    kFields = 21,  // a data field, −1, a name such as "YC_USE_ROW_NUMBER", or kGroupTitleSource
    kFieldFontFields = 22,
    kForegroundColorFields = 23,
    kFieldColorFields = 24,
    kFieldPatternBackgroundColorFields = 25,
    kFieldFillPatternFields = 26,
    kBitmapFilenameFields = 27,
    kFieldNoOfLinesFields = 28,
    kFieldFontFieldMaps = 29,
    kForegroundColorFieldMaps = 30,
    kFieldColorFieldMaps = 31,
    kFieldPatternBackgroundColorFieldMaps = 32,
    kFieldFillPatternFieldMaps = 33,
    kMapNames = 34,  // for kBitmapFilenameFields
    kFieldNoOfLinesFieldMaps = 35,
    kMinFieldWidth = 36,
    kMinFieldHeight = 37,
    kFieldNoOfLines = 38,
    kObjectWidth = 39,
    kObjectHeight = 40,
    kFieldFonts = 41,
    kFieldFontsBodies = 42,
    kFieldFontsSizes = 43,
    kFieldFontsMinSizes = 44,
    kForegroundColor = 45,
    kFieldHorAlignments = 46,
    kFieldVerAlignments = 47,
    kFieldColors = 48,
    kFieldPatternBackgroundColors = 49,
    kFieldFillPatterns = 50,
    kDateOutputFormat = 51,  // or "ALL:" and one format for all
    kFieldTexts = 52,
    kFieldAutoWraps = 53,
    kFieldLineSpacingPercentages = 54,
    kLeftFieldMargin = 55,
    kRightFieldMargin = 56,
    kTopFieldMargin = 57,
    kBottomFieldMargin = 58,
    kNewBitmapFilenames = 60,
    kFieldMaxNoOfLines = 61,
    kFieldPriority = 62,
    kFieldWrapMode = 63,
    kFieldCombifield = 64,  // a text field shows its bitmap too
    kFieldRotationAngles = 65,
    kFieldPageVarIndices = 66,
    kFieldMultiStates = 67,
    // These and the rest serve while a table's format is edited (table_spans.h), and aren't stored.
    kFieldTableColumns = 68,  // counted from 1
    kFieldSpans = 69,
    kCollapseMarks = 70,
    kIndentMarks = 71,

    kColumnWidths = 72,  // a list by the columns of the table
    kTableWidth = 73,
    kTreeViewStyle = 74,
    kTreeViewColumnManually = 75,

    // Another list by fields: YES where a visitor has chosen the item of kBitmapFilenameFields. Its
    // texts open only the pictures that he may name himself.
    kBitmapFieldsOfVisitors = 76,

    // YES or NO, while there is one field: then the layout can't tell.
    kFieldsSeparated = 77,
  };

  // The interface gives new formats their data field, and old ones that of the grouping level.
  explicit RyFormat(const RyInterface* interface = nullptr, FormatKeys keys = FormatKeys::complete);
  RyFormat(const RyFormat& other);
  ~RyFormat() override;

  static const KeyTable& keyTable();
  // Older versions kept texts and pictures of fields in one list.
  static constexpr TextView kOldBitmapsKey = u"BitmapFilenames";
  void setKeys(FormatKeys keys) { setVariant(keys); }
  // Its subtype: what it is to the engine. A node format at first.
  FormatKind getKind() const { return static_cast<FormatKind>(getElementSubType()); }
  void setKind(FormatKind kind) { setElementSubType(static_cast<int>(kind)); }

  // The values with which a format of that use begins. Name, kind and all other values stay.
  void setDefaults(ElementType use);
  void setDefaults(int use = kNoSubType) override { setDefaults(static_cast<ElementType>(use)); }

  // Where a text stands in its field; at first at the top left.
  NinePoint getAlignment(int field) const;
  void setAlignment(int field, NinePoint place);

  // --- The label of a bar. By kTextHeight and kTextLength it is as large as the bar, or has a size
  // of its own. ---

  bool isFixedToBar(Slot extent) const;
  void setFixedToBar(Slot extent, bool fixed);

  // --- Its fields. The lists follow each change. ---

  const Text& getLayoutString() const { return getString(kLayoutString); }
  int getNoOfFields() const { return countFields(getLayoutString()); }
  FormatFieldType getFieldType(int field) const {
    return app::getFieldType(getLayoutString(), field);
  }
  void setFieldType(int field, FormatFieldType type);
  bool areFieldSeparatorsVisible() const { return hasVisibleSeparators(getLayoutString()); }
  void setFieldSeparatorsVisible(bool visible);
  // The same, also for the second field that a format with one field may get: where nobody has said
  // what holds then, the answer is the one given here.
  bool areFieldsSeparated(bool unlessSaid) const;
  int getNoOfTableColumns() const { return getIntWithDefault(kNoOfTableColumns, getNoOfFields()); }
  void setNoOfTableColumns(int count) { setInt(kNoOfTableColumns, count); }

  // Answers the new field. −1, and no change, for an unknown position or reference, a faulty layout
  // string, or one field too many.
  int insertField(const FieldInsertion& insertion);
  // Refuses the only field inside the frame. Of a field with fillers, one of these goes instead.
  bool deleteField(int field);
  // The fields keep their places; types and values move. Field 0 never becomes a filler.
  bool swapFields(int a, int b);
  // For a layout such as "[[$d]]$00": "$d" becomes a field like the other one, without data.
  void convertPositionTemplate();

  // A change of the fields moves the items of all lists. Where one meets other changes, the format
  // that is edited stays as it is.
  void followChanges(const RyAttribute& former, const RyAttribute& present) override;

  // --- Its own engine format, with the copies that data have called for. ---

  EngineCopies<GfFormat>& engine() { return engine_; }
  GfFormat* getGfFormat() const { return engine_.main(); }
  GfFormat& getOrCreateGfFormat(GfChart& chart, FormatKind kind);  // a new one is not filled yet
  GfObject* getGfObject() const override;
  void releaseGfObjects() override;

 private:
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  std::vector<DataBinding> collectDataBindings() const override;
  void insertFieldEntries(int field, NewField content, int reference);

  const RyInterface* interface_;
  EngineCopies<GfFormat> engine_;
};

// What follows "ALL:" in RyFormat::kDateOutputFormat; nothing when that is a list by fields.
std::optional<Text> getDateFormatForAllFields(const RyFormat& format);

// Null for what is no kind.
std::unique_ptr<GfFormat> makeGfFormat(GfChart& chart, FormatKind kind);

}  // namespace app
