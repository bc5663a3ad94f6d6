/*
 * Holds the highlights and formats of a table and keeps them fitting together. A highlight refers
 * to its format by name, and standard rows and rows of groups are found by the highlight's ID, so
 * names and IDs have to be changed in step. Reading leaves the lists as they were stored, apart
 * from some clearing up; normalize() then provides the standard elements, columns and colours.
 * Code that shows the table calls it first, and the methods for column titles need the caption
 * format that it creates. In a chart, the table lives as an InstalledTable for each side.
 */
#include "app/appearance/tables/table.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/appearance/appearance.h"
#include "app/appearance/formats/table_spans.h"
#include "app/appearance/tables/table_in_chart.h"
#include "app/base/messenger.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/field_sources.h"
#include "app/data/interface.h"
#include "vocabulary/drawing.h"

namespace app {
namespace {

constexpr TextView kStandardCaptionName = u"StandardListCaption";
constexpr TextView kStandardListName = u"StandardList";
constexpr TextView kUsualColumnWidth = u"1000";

const KeyTable& tableKeys() {
  using T = RyTable;
  static constexpr Key kKeys[] = {
      {.slot = T::kStartWithDefaults, .name = u"StartWithDefaults"},
      {.slot = T::kUpdateBehaviorName,
       .name = u"UpdateBehaviorName",
       .refersTo = ElementType::updateBehavior},
      {.slot = T::kTreeViewStyle, .name = u"TreeViewStyle"},
      {.slot = T::kTreeViewStyleColumnManually, .name = u"TreeViewStyleColumnManually"},
      {.slot = T::kStandardCaptionHighlightName, .name = u"StandardCaptionHighlightName"},
      {.slot = T::kStandardListHighlightName, .name = u"StandardListHighlightName"},
      {.slot = T::kInteractiveColumnWidth,
       .name = u"InteractiveColumnWidth",
       .list = true,
       .fresh = kUsualColumnWidth,
       .interactive = true},
  };
  static const KeyTable& table = *new KeyTable(
      kKeys, {.lastCompared = T::kStandardListHighlightName, .nameKey = u"TableName"});
  return table;
}

// Of several with one name, the first stays.
void dropDuplicates(auto& list) {
  std::set<Text> names;
  for (int i = 0; i < list.size(); ++i) {
    RyAttribute& element = *list.at(i);
    if (names.insert(element.getName()).second) continue;
    // The message takes its texts from the element, so it has to come before the deletion.
    KlBAMessenger::showError(formatText(u"[%1] isn't read. There is another \"%2\" before it.",
                                        {element.getSectionName(), element.getName()}));
    list.deleteElement(element);
    // The next element has moved to this place and must not be skipped.
    --i;
  }
}

void moveToFront(RyHandler& handler, RyAttribute* element) {
  KlBAListItemObList& list = handler.getElementList();
  if (element) list.AddHead(list.remove(element));
}

// If "Hierarchy" is taken, the name becomes "Hierarchyx", then "Hierarchyxx", until it is free.
Text freeName(const RyHandler& list, Text name) {
  while (list.getElementList().isNameInUse(name)) name += u'x';
  return name;
}

void fillIfEmpty(RyAttribute& attribute, Slot slot, TextView text) {
  if (attribute.getString(slot).empty()) attribute.setString(slot, text);
}

bool containsWord(TextView text, TextView word) { return text.find(word) != TextView::npos; }

// Older versions kept the title of a group in a field behind those of its table.
void convertOldGroupTitle(RyFormat& format, const RyDataTableHandler& tables) {
  const Text source = format.getString(RyFormat::kFields, 0);
  // Only a source that is the number of an entry can be an old title field.
  if (!KlBATool::beginsWithDigit(source)) return;
  const int entry = toInt(source);
  const RyDataTable* table = tables.getDataTableByYcDCIndex(tableOfEntry(entry));
  // The field is converted if its table is known but has no such entry. If the table isn't known,
  // nothing can be said about the entry, and it stays.
  if (table && !tables.checkEncryptedYcDCEntry(entry)) {
    format.replaceString(RyFormat::kFields, kGroupTitleSource, 0);
  }
}

// The start for both standard formats, as a missing list format is cloned from that of the
// caption. It has one column, which shows the ID field until a title is set.
RyFormat makeStandardCaptionFormat(const RyInterface& interface) {
  RyFormat format(&interface);
  format.setKind(FormatKind::table);
  format.setString(RyFormat::kLayoutString, u"[[$00]]");
  format.setString(RyFormat::kMinFieldWidth, kUsualColumnWidth);
  format.setInt(RyFormat::kLeftFieldMargin, 100);
  format.setInt(RyFormat::kRightFieldMargin, 100);
  format.setInt(RyFormat::kTopFieldMargin, 0);
  format.setInt(RyFormat::kBottomFieldMargin, 0);
  format.setNoOfTableColumns(1);
  format.setItems(RyFormat::kFieldColors, {u"RGB(255,255,255)"});
  format.setInt(RyFormat::kFields, interface.getEncryptedYcDCEntry(PseudoField::id));
  format.setInt(RyFormat::kBitmapFilenameFields, kNoField);
  return format;
}

// A caption shows the name of a column's data field only where it has no title.
void dropDataFieldsOfTitles(RyFormat& caption) {
  for (int field = 0; field < caption.getNoOfFields(); ++field) {
    if (!caption.getString(RyFormat::kFieldTexts, field).empty()) {
      caption.replaceInt(RyFormat::kFields, kNoField, field);
    }
  }
}

// Copies into the format what the table keeps for all its formats, so that a sample shows the
// table's column widths and tree style without asking the table.
void fitToColumns(RyFormat& format, const RyTable& table) {
  if (format.areFieldSeparatorsVisible()) format.setFieldSeparatorsVisible(true);
  format.setString(RyFormat::kColumnWidths, table.getString(RyTable::kInteractiveColumnWidth));
  format.setString(RyFormat::kTreeViewStyle, table.getString(RyTable::kTreeViewStyle));
  format.setString(RyFormat::kTreeViewColumnManually,
                   table.getString(RyTable::kTreeViewStyleColumnManually));
  // The number of columns is read from the caption format itself, so there is nothing to hand on
  // to it.
  if (&format != table.getStandardCaptionFormat()) {
    format.setNoOfTableColumns(table.getNoOfColumns());
  }
  // A layout that can't be parsed leaves the field widths alone. Otherwise each field gets the
  // width of the column that it stands in, so two fields below each other get the same.
  const std::optional<FormatLayout> layout = FormatLayout::parse(format.getLayoutString());
  for (int field = 0; layout && field < format.getNoOfFields(); ++field) {
    const int column = layout->getGridPosition(field).column;
    format.replaceInt(RyFormat::kMinFieldWidth, table.getInteractiveColumnWidth(column), field);
  }
}

}  // namespace

bool isBuiltInRow(const RyAttribute& highlight) {
  const Text& id = highlight.getIDString();
  // The IDs of groups are searched for a word, not compared, because they go on with a level.
  return id == kStandardCaptionId || id == kStandardListId || containsWord(id, kGroupedId) ||
         containsWord(id, kCollapsedId) || containsWord(id, kHierarchyId);
}

RyTable::RyTable(const RyInterface& interface, const RyDataTableHandler& dataTables)
    : RyAttribute(tableKeys()),
      interface_(&interface),
      dataTables_(&dataTables),
      highlights_({.type = ElementType::tableHighlight}),
      formats_({.type = ElementType::tableFormat}, &interface) {}

RyTable::RyTable(const RyTable&) = default;
RyTable::~RyTable() = default;

// Null without a highlight, and also where the highlight names a format that the table doesn't
// have.
RyFormat* RyTable::getFormatOf(const RyHighlight* highlight) const {
  return highlight ? formats_.find(highlight->getString(RyHighlight::kFormatName)) : nullptr;
}

RyHighlight* RyTable::getStandardCaptionHighlight() const {
  return highlights_.findById(kStandardCaptionId);
}

RyHighlight* RyTable::getStandardListHighlight() const {
  return highlights_.findById(kStandardListId);
}

// An empty setting stands for the usual name. normalize() empties it when it names a highlight
// that isn't there.
TextView RyTable::getStandardCaptionHighlightName() const {
  const Text& name = getString(kStandardCaptionHighlightName);
  return name.empty() ? kStandardCaptionName : name;
}

TextView RyTable::getStandardListHighlightName() const {
  const Text& name = getString(kStandardListHighlightName);
  return name.empty() ? kStandardListName : name;
}

int RyTable::getNoOfColumns() const {
  const RyFormat* caption = getStandardCaptionFormat();
  // The caption format alone decides the number. A stored 0 counts as 1, and 0 comes back only
  // where there is no caption format yet.
  return caption ? std::clamp(caption->getNoOfTableColumns(), 1, kMaxTableColumns) : 0;
}

int RyTable::getInteractiveColumnWidth(int column) const {
  // A field without a column has a negative one here, and gets no width.
  return column < 0 ? 0 : getInt(kInteractiveColumnWidth, column);
}

void RyTable::setInteractiveColumnWidth(int column, int width) {
  // A column out of range is ignored, so the list of widths can't grow beyond the largest number
  // of columns.
  if (column >= 0 && column < kMaxTableColumns) replaceInt(kInteractiveColumnWidth, width, column);
}

Text RyTable::getColumnTitle(int column) const {
  // Needs the caption format, so the table must have been normalised before.
  return getStandardCaptionFormat()->getString(RyFormat::kFieldTexts, column);
}

// The column must not be negative, and the caption format must exist. False means that the title
// can't be stored in a list and that nothing was changed.
bool RyTable::setColumnTitle(int column, TextView title) {
  RyFormat& caption = *getStandardCaptionFormat();
  std::vector<Text> titles = caption.getItems(RyFormat::kFieldTexts);
  // Setting column 3 where there are two titles makes the list four long, with an empty title for
  // column 2.
  titles.resize(std::max<std::size_t>(titles.size(), column + 1));
  titles[column] = title;
  // Joins and splits the titles as saving and reading would. The sizes are made equal first, so
  // that empty titles lost at the end don't count as a difference.
  std::vector<Text> readBack = KlBATool::splitList(KlBATool::joinList(titles));
  readBack.resize(titles.size());
  if (readBack != titles) return false;

  caption.setItems(RyFormat::kFieldTexts, titles);
  // The data field goes for good: emptying the title later doesn't bring it back.
  dropDataFieldsOfTitles(caption);
  return true;
}

int RyTable::getDataFieldOfFormatField(TextView fieldName) const {
  // A name that isn't found counts as the first field. The first format with a data field at that
  // place decides.
  const int field = std::max(getFieldIndexByName(fieldName), 0);
  for (const RyFormat& format : formats_) {
    const Text source = format.getString(RyFormat::kFields, field);
    if (KlBATool::beginsWithDigit(source)) return toInt(source);
  }
  return kNoField;
}

// Reading

std::vector<OwnedPart> RyTable::parts(TextView section) {
  // A table in section "Table" has its parts under "Table_Highlight" and "Table_Format".
  return {{.list = &highlights_, .section = Text(section) + u"_Highlight"},
          {.list = &formats_, .section = Text(section) + u"_Format"}};
}

void RyTable::afterReading() {
  // The lists are new, so the next call of normalize() has to do its work again.
  normalized_ = false;
  // The standard appearance of nodes used to stand among those of the table.
  if (RyHighlight* old = getHighlight(kStandardName); old && old->getIDString() == kStandardId) {
    // The format is found through the highlight, so it has to go first.
    if (RyFormat* format = getFormatOf(old)) formats_.deleteElement(*format);
    highlights_.deleteElement(*old);
  }
  // Comes before the rest because highlights and formats are looked up by name from here on.
  dropDuplicates(highlights_);
  dropDuplicates(formats_);
  for (RyHighlight& highlight : highlights_) {
    fillIfEmpty(highlight, RyHighlight::kSeparationLineColor,
                highlight.getString(RyHighlight::kLineColor));
  }
  for (RyFormat& format : formats_) {
    format.setString(RyFormat::kAllMargins, {});
    format.setKind(FormatKind::table);
  }
}

// The standard elements

void RyTable::setDefaults(int subType) {
  RyAttribute::setDefaults(subType);
  setName(kStandardName);
  // For a new table this creates the standard elements, so it is complete without having been
  // read.
  normalize();
}

// The order matters: the list's highlight is cloned from the caption's, and its format from the
// caption's format, so both of these must exist before. IDs that follow from names must have been
// set by then, or a second standard highlight would be added.
void RyTable::createStandardElements() {
  const auto addHighlight = [this](const RyHighlight& model, TextView name, TextView id) {
    RyHighlight& highlight = highlights_.add(highlights_.cloneElementNamed(model, name));
    highlight.setIDString(id);
    highlight.setString(RyHighlight::kFormatName, name);
  };
  // The highlight may name a format that isn't there.
  const auto provideFormat = [this](RyHighlight& highlight, TextView name, const RyFormat& model) {
    // A highlight whose format exists keeps it, whatever its name. Otherwise it is pointed to the
    // usual name, and a format is added only if none has that name yet.
    if (getFormatOf(&highlight)) return;
    highlight.setString(RyHighlight::kFormatName, name);
    if (!getFormat(name)) formats_.add(formats_.cloneElementNamed(model, name));
  };

  if (!getStandardCaptionHighlight()) {
    RyHighlight plain;  // without a pattern it would cover the lines around its row
    plain.setFillPattern(vocabulary::FillPattern::noPattern);
    addHighlight(plain, kStandardCaptionName, kStandardCaptionId);
  }
  provideFormat(*getStandardCaptionHighlight(), kStandardCaptionName,
                makeStandardCaptionFormat(*interface_));
  if (!getStandardListHighlight()) {
    addHighlight(*getStandardCaptionHighlight(), kStandardListName, kStandardListId);
  }
  provideFormat(*getStandardListHighlight(), kStandardListName, *getStandardCaptionFormat());
  // Both elements exist now and get their usual names. If caption and list share one format, it
  // ends up with the list's name, and both highlights follow.
  makeStandard(*getStandardCaptionHighlight(), kStandardCaptionName, kStandardCaptionHighlightName);
  makeStandard(*getStandardListHighlight(), kStandardListName, kStandardListHighlightName);
}

void RyTable::moveStandardElementsToFront() {
  // The one moved last stands first, so the caption comes before the list.
  for (RyHighlight* highlight : {getStandardListHighlight(), getStandardCaptionHighlight()}) {
    moveToFront(highlights_, highlight);
    moveToFront(formats_, getFormatOf(highlight));
  }
}

// Normalising

void RyTable::normalize() {
  // The flag is set before the work starts, so a call from within returns at once. Changes made
  // later don't lead to another run; only reading resets the flag.
  if (std::exchange(normalized_, true)) return;
  for (const Slot nameSlot : {kStandardCaptionHighlightName, kStandardListHighlightName}) {
    if (!getHighlight(getString(nameSlot))) setString(nameSlot, {});  // so the usual one is meant
  }
  // Must run before the standard elements are created, since it gives IDs to highlights that are
  // standard only by name.
  for (RyHighlight& highlight : highlights_) normalizeHighlight(highlight);
  for (RyFormat& format : formats_) {
    format.setString(RyFormat::kLayoutString, renumberSymbolicFieldNames(format.getLayoutString()));
  }
  createStandardElements();
  // Reads the caption format, which exists only after the step before.
  normalizeColumns();
  RyHighlight& list = *getStandardListHighlight();
  for (const Slot color : {RyHighlight::kLineColor, RyHighlight::kSeparationLineColor}) {
    // The standard rows are filled first, so the list surely has a colour to hand on to the other
    // highlights: they take the list's, and black only if the list had none.
    for (RyHighlight* const standard : {getStandardCaptionHighlight(), &list}) {
      fillIfEmpty(*standard, color, u"RGB(0,0,0)");
    }
    for (RyHighlight& highlight : highlights_) fillIfEmpty(highlight, color, list.getString(color));
  }
  moveStandardElementsToFront();
}

void RyTable::normalizeHighlight(RyHighlight& highlight) {
  const Text& id = highlight.getIDString();
  // An ID without a level is taken as that of the first level, because rows are looked up with a
  // level.
  if (id == kGroupedId || id == kCollapsedId) {
    highlight.setIDString(id + u"_LEVEL_1");
  } else if (highlight.getName() == getStandardCaptionHighlightName()) {
    highlight.setIDString(kStandardCaptionId);
  } else if (highlight.getName() == getStandardListHighlightName()) {
    highlight.setIDString(kStandardListId);
  } else if (id == kStandardListId) {
    // Another highlight has the list's ID but not its name. It loses the ID, so that looking up
    // the list by ID can't find the wrong one.
    highlight.setIDString({});
  }

  if (containsWord(id, kGroupedId) || containsWord(id, kCollapsedId)) {
    // The ID decides when these apply, so a filter that was stored for them is replaced.
    highlight.setString(RyHighlight::kFilterName, kAutomatically);
    if (RyFormat* format = getFormatOf(&highlight)) convertOldGroupTitle(*format, *dataTables_);
  } else if (containsWord(id, kHierarchyId)) {
    highlight.setString(RyHighlight::kFilterName, kAutomatically);
  }
}

// Every highlight that names the format follows its new name.
void RyTable::makeStandard(RyHighlight& highlight, TextView name, Slot nameSlot) {
  highlight.setString(RyHighlight::kFilterName, kAlways);
  highlight.setName(name);
  setString(nameSlot, name);
  RyFormat* format = getFormatOf(&highlight);
  if (!format) return;
  // The users are found by the format's old name, so this has to be done before the format is
  // renamed. Otherwise they would name a format that no longer exists.
  for (RyHighlight& user : highlights_) {
    if (user.getString(RyHighlight::kFormatName) == format->getName()) {
      user.setString(RyHighlight::kFormatName, name);
    }
  }
  format->setName(name);
}

void RyTable::normalizeColumns() {
  RyFormat& caption = *getStandardCaptionFormat();
  const int columns = getNoOfColumns();
  std::vector<Text> widths = getItems(kInteractiveColumnWidth);
  // There is exactly one width for each column afterwards; surplus ones are cut off. With three
  // columns and only "1500" stored, the second and third take the caption's minimum width, or 1000
  // if that is empty too.
  widths.resize(columns);
  for (int column = 0; column < columns; ++column) {
    if (widths[column].empty())
      widths[column] = caption.getString(RyFormat::kMinFieldWidth, column);
    if (widths[column].empty()) widths[column] = kUsualColumnWidth;
  }
  setItems(kInteractiveColumnWidth, widths);

  // The formats of all rows have to cover the same columns as the caption, which may have more
  // than they were made with.
  for (RyFormat& format : formats_) ensureTableColumnFillers(format, columns);
  dropDataFieldsOfTitles(caption);
}

// Groups and editors

bool RyTable::createLevelAppearance(int level, GroupRows rows) {
  const bool collapsed = rows == GroupRows::collapsed;
  const auto idOf = [&](int which) {
    // Levels count from 0 here but from 1 in the IDs, so level 2 has the ID with number 3.
    return numberedSection(collapsed ? kCollapsedLevelId : kGroupedLevelId, which + 1);
  };
  if (highlights_.findById(idOf(level))) return false;

  // The top level stands out, and is no model for the others.
  const RyHighlight* model = nullptr;
  // Level 3 looks at level 2, then at level 1, and takes the nearest that exists. Levels 0 and 1
  // find none, and start from the title of a group.
  for (int above = level - 1; above > 0 && !model; --above)
    model = highlights_.findById(idOf(above));

  addAppearance(idOf(level), numberedSection(collapsed ? u"Collapsed" : u"Subtitle", level + 1),
                model);
  return true;
}

bool RyTable::createHierarchyAppearance(GroupRows rows) {
  const bool collapsed = rows == GroupRows::collapsed;
  const TextView id = collapsed ? kHierarchyCollapsedId : kHierarchyId;
  if (highlights_.findById(id)) return false;
  // A row of the hierarchy starts out like the rows of the list, with a highlight and a format of
  // its own that can be changed apart from theirs.
  addAppearance(id, collapsed ? u"HierarchyCollapsed" : u"Hierarchy", getStandardListHighlight());
  return true;
}

// Without a model it shows the title of a group.
void RyTable::addAppearance(TextView id, TextView usualName, const RyHighlight* model) {
  const Text name = freeName(highlights_, Text(usualName));
  // The two lists have separate names, so the format's may need more letters than the highlight's.
  const Text formatName = freeName(formats_, name);
  // Without a model there is no model format either, so that case and a model whose format is
  // missing both lead to the default one below.
  if (const RyFormat* modelFormat = getFormatOf(model)) {
    formats_.add(formats_.cloneElementNamed(*modelFormat, formatName));
  } else {
    RyFormat& format = formats_.addWithDefaults(formatName);
    format.setKind(FormatKind::table);
    format.setString(RyFormat::kFields, kGroupTitleSource);
    ensureTableColumnFillers(format, getNoOfColumns());
  }

  RyHighlight& highlight =
      model ? highlights_.add(highlights_.cloneElementNamed(*model, name))
            : highlights_.addWithDefaults(name, static_cast<int>(ElementType::tableHighlight));
  // Set after cloning, because a clone would otherwise still refer to its model's format.
  highlight.setIDString(id);
  highlight.setString(RyHighlight::kFormatName, formatName);
  highlight.setString(RyHighlight::kFilterName, kAutomatically);
  // A clone has the line colours of its model. One made from defaults takes them from the list, so
  // that its lines fit the rows around it.
  if (model || !getStandardListHighlight()) return;
  for (const Slot color : {RyHighlight::kLineColor, RyHighlight::kSeparationLineColor}) {
    highlight.setString(color, getStandardListHighlight()->getString(color));
  }
}

std::vector<std::unique_ptr<RyAppearance>> RyTable::getAppearanceSamples() {
  normalize();
  // This changes the table's own formats, not just the samples.
  for (RyFormat& format : formats_) fitToColumns(format, *this);

  std::vector<std::unique_ptr<RyAppearance>> samples;
  for (RyHighlight& highlight : highlights_) {
    const Text& named = highlight.getString(RyHighlight::kFormatName);
    // A highlight that names no format is taken to mean the one with its own name, and that is
    // then written into it. Without such a format there is no sample, so a sample's place can
    // differ from its highlight's.
    const RyFormat* format = getFormat(named.empty() ? highlight.getName() : named);
    if (!format) continue;
    highlight.setString(RyHighlight::kFormatName, format->getName());
    RyAppearance& sample =
        *samples.emplace_back(std::make_unique<RyAppearance>(*format, highlight));
    // Name and ID are carried over so that a sample can be matched with its highlight.
    sample.KlBAListItemObject::setName(highlight.getName());
    sample.KlBAListItemObject::setIDString(highlight.getIDString());
  }
  return samples;
}

// In the chart

InstalledTable* RyTable::installedAt(RyTablePosition side) const {
  // A side's number is its place in the array; none has no place there and must not be used as an
  // index.
  return side == RyTablePosition::none ? nullptr : installed_[static_cast<int>(side)].get();
}

bool RyTable::installTable(RyTablePosition side, TableTitles titles, RyBarChart& chart) {
  if (side == RyTablePosition::none || isTableInstalled(side)) return false;
  // Has to be done before the table goes into the chart, so that its standard rows and column
  // widths are there.
  normalize();
  installed_[static_cast<int>(side)] = std::make_unique<InstalledTable>(*this, side, titles, chart);
  return true;
}

bool RyTable::removeTableFromChart(RyTablePosition side) {
  if (!isTableInstalled(side)) return false;
  // Destroying the InstalledTable is what ends the installation on this side.
  installed_[static_cast<int>(side)].reset();
  return true;
}

// References

RyAttribute* RyTable::getReferrer(ElementType type, const ElementReferencingStruct& which) const {
  // Maps are named in formats and filters in highlights, and subElement is the place in that list.
  // Null means that the table itself is the referrer, and the three methods below then use the
  // base class.
  if (type == ElementType::map) return formats_.at(which.subElement);
  return type == ElementType::filter ? highlights_.at(which.subElement) : nullptr;
}

Text RyTable::getRefElementName(ElementType type, const ElementReferencingStruct& which) const {
  const RyAttribute* referrer = getReferrer(type, which);
  return referrer ? referrer->getRefElementName(type, which)
                  : RyAttribute::getRefElementName(type, which);
}

void RyTable::setRefElementName(ElementType type, TextView name,
                                const ElementReferencingStruct& which) {
  RyAttribute* referrer = getReferrer(type, which);
  referrer ? referrer->setRefElementName(type, name, which)
           : RyAttribute::setRefElementName(type, name, which);
}

KlBAListItemObject* RyTable::getReferenceElement(ElementType type, const KlBAListItemObList& list,
                                                 const ElementReferencingStruct& which) {
  RyAttribute* referrer = getReferrer(type, which);
  return referrer ? referrer->getReferenceElement(type, list, which)
                  : RyAttribute::getReferenceElement(type, list, which);
}

// Its highlights name its own formats, not those of nodes.
void RyTable::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  // Names of node formats and of this table's formats are separate, so a change to a node format
  // must not reach highlights that happen to use the same name.
  if (descriptor.elementType != ElementType::nodeFormat) {
    RyAttribute::handleRefElementUsage(descriptor);
  }
}

}  // namespace app
