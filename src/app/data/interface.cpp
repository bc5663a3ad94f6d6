/*
 * Turns values from the application into records and back, and builds from the records the ID
 * texts by which nodes and links are found. Tables and fields come from the definition that init
 * reads, while the roles of fields come from the parameters and are absent until these are set. A
 * value is checked and converted before anything is stored; a refused one is explained by a
 * message that becomes the view's last error. Link ends are named by the same joined texts as
 * nodes, so both must be built from matching parts in the same order.
 */
#include "app/data/interface.h"

#include <algorithm>
#include <utility>

#include "app/base/configuration/ini_file.h"
#include "app/base/dates/date_time.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_list.h"
#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/record.h"
#include "app/data/record_transfer.h"
#include "app/settings/client.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/settings_data.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace app {
namespace {

// joinKeyParts and joinLinkID put it between parts, and setIDString splits at it, so all three
// must keep to the same character.
constexpr char16_t kKeyPartSeparator = u'|';

// By the numbers of the fields.
constexpr int kAdditionalFieldNames[] = {11231, 11232, 11234, 11233, 11235, 11236, 11238, 11239};

constexpr int kCurrentPageText = 11252;
constexpr int kNumberOfPagesText = 11253;
constexpr int kSystemDateText = 11251;
// The constructor builds the names in the list with it and replacePlaceholders searches for it, so
// the two have to agree.
constexpr TextView kPlaceholderStart = u"&[";

// The parts end before the first that is negative.
template <class Entries>
Text joinKeyParts(const GfDataContainer& record, const Entries& entries) {
  // Joins the values of the entries in order, with a missing value counting as an empty part.
  // Empty parts keep their separators, so that "A" and nothing gives "A|" and can't be confused
  // with nothing and "A", which gives "|A".
  Text id;
  std::size_t parts = 0;
  for (const int entry : entries) {
    if (entry < 0) break;
    Text part = record.readEntry(fieldOfEntry(entry)).value_or(Text());
    if (parts++ == 0) {
      id = std::move(part);
    } else {
      (id += kKeyPartSeparator) += part;
    }
  }
  // With every part empty the text holds separators alone, one fewer than there are parts: two
  // empty parts give "|", of size 1, which is less than 2, and so the ID is empty. A single
  // character in any part brings the size up to the number of parts.
  return id.size() < parts ? Text() : id;
}

// Places without a key field are expected to be negative, which is where joinKeyParts stops.
std::array<int, GqTableInfo::kMostKeyFields> keyEntriesOf(const GqTableInfo& table) {
  std::array<int, GqTableInfo::kMostKeyFields> entries;
  for (int place = 0; place < std::ssize(entries); ++place) {
    entries[place] = table.getKeyFieldID(place);
  }
  return entries;
}

// The order is that of kIdParts. It has to match the order in which getLinkEndID puts the parts of
// a link's end together, or links would name nodes that aren't found.
std::array<int, 3> idEntriesOf(const RyInterface& interface) {
  std::array<int, 3> entries;
  std::ranges::transform(kIdParts, entries.begin(),
                         [&](PseudoField part) { return interface.getEncryptedYcDCEntry(part); });
  return entries;
}

// A carrier that was made for no object has no table of its own.
const GfDataContainer* ownContainerOf(const GfDCUser& object, int table) {
  const int own = object.getContextYcDCIndex();
  // An object with a context of its own is asked for that table, whatever the caller passed. The
  // result may be null, which the callers turn into an empty ID.
  return object.getDataContainer(own == GfDCUser::kNoContext ? table : own);
}

// An int is compared directly; any other kind goes through its display text, so that a text "-5"
// counts as negative just as the number does.
bool isNegative(const FieldValue& value) {
  if (const int* const number = std::get_if<int>(&value)) return *number < 0;
  return toDouble(toDisplayText(value)) < 0;
}

// The split texts are moved into the values, not copied, since the row is thrown away afterwards.
FieldValues valuesOfText(TextView text, char16_t delimiter) {
  CsvRow texts = splitRecordText(text, delimiter);
  return {std::move_iterator(texts.begin()), std::move_iterator(texts.end())};
}

Text surplusMessage(const GqTableInfo& table, const FieldValue& value) {
  return formatText(u"The table \"%1\" has no field for the value \"%2\".",
                    {table.name, toDisplayText(value)});
}

// What is a date, and so must lie beyond those that can be stored when it doesn't fit its field.
std::optional<Text> readableDate(const GqDefinitionField& field, const FieldValue& value) {
  // A text that has the form of a date but was refused all the same can be shown as it was given.
  // A text without that form is no date, and then the caller says so instead of naming a range of
  // years.
  if (const Text* const text = std::get_if<Text>(&value))
    return isValueOf(field, *text) ? std::optional(*text) : std::nullopt;
  const auto* const date = std::get_if<std::chrono::local_seconds>(&value);
  if (!date) return std::nullopt;
  KlBADateTime time;
  time.setLocalTime(*date);
  Text text;
  time.formatDateString(text, u"YYYY-MM-DD");
  return text;
}

// Such as that of "2027-03-01T08:00Z", or of "2027-03-01 08:00+01".
TextView withoutTimeZone(TextView text) {
  text = trimRight(text);
  // The last of these characters starts a time zone only if a colon, and so a time, stands before
  // it. In "2027-03-01" the last hyphen has only "2027-03" before it, so the text stays whole. In
  // "2027-03-01 08:00+01" the plus sign follows "08:00", and what remains is "2027-03-01 08:00".
  const std::size_t zone = text.find_last_of(u"Z+-");
  return text.substr(0, zone).find(u':') == text.npos ? text : trimRight(text.substr(0, zone));
}

// In the form of the field. Its day can't be taken for a month. Where only a time zone is too much,
// it is the refused date without that.
Text exampleOfDate(const GqDefinitionField& field, TextView refused) {
  const TextView local = withoutTimeZone(refused);
  // If the refused text fits once its time zone is gone, it makes the best example, because it is
  // the user's own date.
  if (isValueOf(field, local)) return Text(local);
  constexpr TextView kReadEverywhere = u"2027-03-08";
  constexpr std::chrono::local_days kDate{std::chrono::year(2027) / 3 / 25};
  const TextView date = TextView(field.dateFormat).substr(0, field.dateFormat.find(u'h'));
  // Cuts the format down to its date and drops what trails it: "DD.MM.YYYY hh:mm" becomes
  // "DD.MM.YYYY ", then "DD.MM.YYYY", which gives the example "25.03.2027". A format without any
  // of these letters gives an empty form, since npos + 1 is 0.
  const TextView form = date.substr(0, date.find_last_of(u"DMY") + 1);
  if (form.starts_with(u'Y')) return Text(kReadEverywhere);
  KlBADateTime time;
  time.setLocalTime(kDate);
  Text example;
  time.formatDateString(example, form);
  // An example is offered only if the field would take it; otherwise the form with the year first
  // stands in.
  return !form.empty() && isValueOf(field, example) ? example : Text(kReadEverywhere);
}

}  // namespace

RyInterface::RyInterface(RyGlobalDataHolder& holder)
    : KlBAInterface(holder), placeholders_(std::make_unique<KlBAListItemObList>()) {
  KlBAIniFile ini(holder);
  relationTypes_.readSettings(ini);
  publishRelationTypes();

  // Each entry's name is wrapped so that "Current page" becomes " &[Current page]".
  // resolvePlaceholder relies on that leading blank when it compares names without their first
  // character.
  for (const int text : {kCurrentPageText, kNumberOfPagesText, kSystemDateText}) {
    KlBAListItemObject& entry =
        placeholders_->AddTail(std::make_unique<KlBAListItemObject>(loadString(text)));
    entry.setName(u' ' + Text(kPlaceholderStart) + entry.getName() + u']');
  }
}

// Defined here because the header only declares KlBAListItemObList, and deleting the list needs
// the complete type.
RyInterface::~RyInterface() = default;

bool RyInterface::init(TextView configurationPath, TextView dataFileName, TextView definitionText) {
  // Without a folder in the path, npos + 1 gives 0, so the whole path is the name and the holder's
  // working directory is used. "C:\plans\site.ini" gives the folder "C:\plans\", with its
  // separator, and the name "site".
  const std::size_t nameStart = configurationPath.find_last_of(u"/\\") + 1;
  const TextView name = configurationPath.substr(nameStart);
  handleInit(name.substr(0, name.rfind(u'.')), dataFileName);
  setWorkingDirectory(nameStart > 0 ? Text(configurationPath.substr(0, nameStart))
                                    : getGlobalDataHolder().getWorkingDirectory(true));
  getModule().setTakesDialectFromDataFile(false);
  // The name and the folder are set by now, which the definition file needs, as it is found by
  // them. A text given by the caller takes its place.
  return definitionText.empty() ? readDefinition() : loadDefinitionFromStream(definitionText);
}

// Roles

int RyInterface::getEncryptedYcDCEntry(PseudoField role) const {
  return parameters_ ? parameters_->getEncryptedYcDCEntry(role) : kNoField;
}

RelationType RyInterface::getRelationType() const {
  return parameters_ ? parameters_->getRelationType() : RelationType::none;
}

bool RyInterface::hasExtendedDataTables() const {
  return parameters_ && parameters_->getFlag(ParameterFlag::extendedDataTables);
}

std::optional<TableKind> RyInterface::getStandardTableKind(const KlBATableInfo& table) const {
  using enum TableKind;
  // The order decides when a table has several kinds: one that is both mainData and multiProject
  // counts as mainData. Before there are parameters, the interface's own indexes are used.
  for (const TableKind kind : {mainData, relation, headings, multiProject}) {
    const int index =
        parameters_ ? parameters_->getDataTableYcDCIndex(kind) : getDataTableYcDCIndex(kind);
    if (index != kNoTable && index == table.number) return kind;
  }
  return std::nullopt;
}

int RyInterface::getMainQualifierFieldID(TextView name) const {
  const KlBATableInfo* const table = getTableInfo(0);
  return table ? table->getQualifierFieldID(name) : kNoField;
}

Text RyInterface::getAdditionalFieldName(AdditionalField field) {
  if (field == AdditionalField::nodeReadOnly) return u"Node Read Only";
  const auto number = static_cast<std::size_t>(field);
  // The array is indexed by the field's number, and its IDs don't simply ascend: number 2 has
  // 11234 and number 3 has 11233. Numbers beyond its end have no name.
  return number < std::size(kAdditionalFieldNames) ? Text(loadString(kAdditionalFieldNames[number]))
                                                   : Text();
}

// IDs

std::optional<Text> RyInterface::getIDString(const GfDataContainer& record, int tableIndex) const {
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  if (!table) return std::nullopt;
  // Key fields go before roles, even in the tables of nodes and links. Nothing at all means that
  // this table has no way to form an ID, while an empty text means that this record has none yet.
  if (table->hasKeyFields()) return joinKeyParts(record, keyEntriesOf(*table));

  const std::optional<TableKind> kind = getStandardTableKind(*table);
  if (kind == TableKind::mainData) return joinKeyParts(record, idEntriesOf(*this));
  if (kind != TableKind::relation) return std::nullopt;
  return joinLinkID(getPredecessorIDString(record), getSuccessorIDString(record));
}

Text RyInterface::getMainDataIDString(const GfDataContainer& record) const {
  return getIDString(record, getMappedTableIndex(TableKind::mainData)).value_or(Text());
}

Text RyInterface::getMainDataIDString(const GfDCUser& node) const {
  const auto* const record = ownContainerOf(node, getDataTableYcDCIndex(TableKind::mainData));
  return record ? getMainDataIDString(*record) : Text();
}

Text RyInterface::getLinkIDString(const GfDataContainer& record) const {
  // With links from list fields the ends make the ID, even if the relation table has a key.
  if (isList(getRelationType())) {
    return joinLinkID(getPredecessorIDString(record), getSuccessorIDString(record));
  }
  return getIDString(record, getMappedTableIndex(TableKind::relation)).value_or(Text());
}

Text RyInterface::getLinkIDString(const GfDCUser& link) const {
  // A real link is named by the nodes that it connects, not by what its record says. A carrier, or
  // a link that lacks one of its ends, falls through to the record below.
  if (const auto* const real = dynamic_cast<const GfLink*>(&link);
      real && isList(getRelationType())) {
    const GfNode* const predecessor = real->get(LinkAttr::predecessor);
    const GfNode* const successor = real->get(LinkAttr::successor);
    if (predecessor && successor) {
      return joinLinkID(getMainDataIDString(*predecessor), getMainDataIDString(*successor));
    }
  }
  const auto* const record = ownContainerOf(link, getDataTableYcDCIndex(TableKind::relation));
  return record ? getLinkIDString(*record) : Text();
}

Text RyInterface::joinLinkID(TextView predecessor, TextView successor) {
  // Half an ID would be shared by all links that lack the same end, so there is none unless both
  // ends are known.
  if (predecessor.empty() || successor.empty()) return {};
  return Text(predecessor).append(1, kKeyPartSeparator).append(successor);
}

Text RyInterface::getPredecessorIDString(const GfDataContainer& record) const {
  return getLinkEndID(record, LinkEnd::predecessor);
}

Text RyInterface::getSuccessorIDString(const GfDataContainer& record) const {
  return getLinkEndID(record, LinkEnd::successor);
}

Text RyInterface::getLinkEndID(const GfDataContainer& record, LinkEnd end) const {
  // With pairs the parts come from the roles. Otherwise they are the ID and, if nodes have a
  // second ID part, the project: fields 4 and 0 with the values "A" and "P1" give "A|P1".
  if (getRelationType() == RelationType::pairs) return joinKeyParts(record, getLinkEndEntries(end));
  const ListedLinkFields fields = getListedLinkFields();
  const bool hasProjects = getEncryptedYcDCEntry(PseudoField::secondId) >= 0;
  std::array parts{fields.predecessor, fields.predecessorProject};
  if (end == LinkEnd::successor) parts = {fields.successor, fields.successorProject};
  // If nodes have no second ID part, the project is left out, because "A|P1" would never equal a
  // node's "A".
  if (!hasProjects) parts.back() = kNoField;
  return joinKeyParts(record, parts);
}

std::array<int, 3> RyInterface::getLinkEndEntries(LinkEnd end) const {
  std::array<int, 3> entries;
  std::ranges::transform(end == LinkEnd::predecessor ? kPredecessorParts : kSuccessorParts,
                         entries.begin(),
                         [this](PseudoField part) { return getEncryptedYcDCEntry(part); });
  return entries;
}

ListedLinkFields RyInterface::getListedLinkFields() const {
  // This layout is fixed as a whole, and no role changes it. In the other one, only the type and
  // the lag can be moved by roles; the ends stay in fields 1 and 2.
  if (hasProjectSubKind()) {
    return {.predecessor = 4,
            .successor = 5,
            .type = 6,
            .lag = 8,
            .lagUnit = 7,
            .predecessorProject = 0,
            .successorProject = 1,
            .projectsDiffer = 3};
  }
  ListedLinkFields fields;
  const int type = getEncryptedYcDCEntry(PseudoField::linkType);
  const int lag = getEncryptedYcDCEntry(PseudoField::lag);
  if (type >= 0) fields.type = fieldOfEntry(type);
  if (lag >= 0) fields.lag = fieldOfEntry(lag);
  return fields;
}

void RyInterface::setIDString(GfDataContainer& record, int tableIndex, TextView id) const {
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  if (!table) return;
  std::vector<int> entries = table->getKeyFieldIDs();
  // Only a table of nodes can do without a key here, using the entries of its ID roles. Any other
  // table without a key is left unchanged.
  if (entries.empty() && getStandardTableKind(*table) == TableKind::mainData) {
    std::ranges::copy(idEntriesOf(*this), std::back_inserter(entries));
  }
  for (const int entry : entries) {
    if (entry < 0) break;
    const bool isLast = entry == entries.back();
    // Each part ends at the next separator, but the last key field takes all that remains: with
    // two key fields, "A|B|C" is written as "A" and "B|C". An ID with fewer parts than fields
    // empties the rest, as "A" gives "A" and an empty text.
    const TextView part = isLast ? id : id.substr(0, id.find(kKeyPartSeparator));
    record.writeEntry(fieldOfEntry(entry), part);
    // Removes the part and its separator. The minimum covers the end of the ID, where no separator
    // follows and the extra character would go past the text.
    id.remove_prefix(std::min(part.size() + 1, id.size()));
  }
}

bool RyInterface::copyKeyFields(const GfDataContainer& source, GfDataContainer& target,
                                int tableIndex) const {
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  if (!table) return false;
  // Each value makes the way out to the application's form and back in, so it is checked and
  // converted like one that the application supplies.
  for (const int field : table->getKeyFieldIDs()) {
    copyOCXDataToDataContainer(tableIndex, target, field,
                               copyDataContainerToOCXData(tableIndex, source, field));
  }
  return table->hasKeyFields();
}

// Values

bool RyInterface::copyOCXDataToDataContainer(int tableIndex, GfDataContainer& record,
                                             const RecordValue& value) const {
  if (const Text* const text = std::get_if<Text>(&value)) {
    // A whole record in one text is split first and then handled like a list of values. Until the
    // parameters are set, a semicolon separates them.
    const char16_t delimiter = parameters_ ? parameters_->getDataDelimiter() : u';';
    return copyOCXDataToDataContainer(tableIndex, record, valuesOfText(*text, delimiter));
  }
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  if (!table) return false;
  const FieldValues& values = std::get<FieldValues>(value);
  const auto& fields = table->fields();
  // Empty values beyond the last field are ignored, so that trailing delimiters do no harm: with
  // two fields, "1;A;;" is accepted, but "1;A;;x" is refused because of "x".
  for (std::size_t i = fields.size(); i < values.size(); ++i) {
    if (!toDisplayText(values[i]).empty()) return refuseValue(surplusMessage(*table, values[i]));
  }

  const RecordTransfer transfer(*record.getClient());
  const int duration = getDurationField(*table);
  // All values are converted before the first is stored. Storing each at once would leave a record
  // half changed when a later value is refused.
  std::vector<RecordTransfer::Stored> converted;
  converted.reserve(fields.size());
  for (std::size_t i = 0; i < std::min(fields.size(), values.size()); ++i) {
    // A negative duration has to be caught here, since as a number it fits the type of its field.
    if (fields[i].id == duration && isNegative(values[i]))
      return refuseValue(explainMisfit(fields[i], values[i]));
    std::optional<RecordTransfer::Stored> stored = transfer.convert(fields[i], values[i]);
    if (!stored) return refuseValue(explainMisfit(fields[i], values[i]));
    converted.push_back(std::move(*stored));
  }
  // When there are fewer values than fields, the missing ones are filled up with default entries,
  // so that store gets one for each field of the table.
  converted.resize(fields.size());
  RecordTransfer::store(record, *table, converted);
  return true;
}

bool RyInterface::copyOCXDataToDataContainer(int tableIndex, GfDataContainer& record, int field,
                                             const FieldValue& value) const {
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  if (!table) return false;
  const GqDefinitionField* const definition = table->getFieldByID(field);
  // A field that the table lacks is reported with the same message as a surplus value in a whole
  // record.
  if (!definition) return refuseValue(surplusMessage(*table, value));

  if (isNegativeDuration(*table, *definition, value))
    return refuseValue(explainMisfit(*definition, value));
  const auto stored = RecordTransfer(*record.getClient()).convert(*definition, value);
  if (!stored) return refuseValue(explainMisfit(*definition, value));
  RecordTransfer::store(record, field, *stored);
  return true;
}

FieldValues RyInterface::copyDataContainerToOCXData(int tableIndex,
                                                    const GfDataContainer& record) const {
  FieldValues values;
  if (const KlBATableInfo* const table = getTableInfo(tableIndex)) {
    const RecordTransfer transfer(*record.getClient());
    // The values are in the order of the table's fields, the same order in which a whole record is
    // taken in. An unknown table gives an empty list.
    for (const GqDefinitionField& field : table->fields())
      values.push_back(transfer.load(field, record));
  }
  return values;
}

FieldValue RyInterface::copyDataContainerToOCXData(int tableIndex, const GfDataContainer& record,
                                                   int field) const {
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  const GqDefinitionField* const definition = table ? table->getFieldByID(field) : nullptr;
  return definition ? RecordTransfer(*record.getClient()).load(*definition, record) : FieldValue();
}

std::optional<Text> RyInterface::explainUnreadable(int tableIndex, const GfDataContainer& record,
                                                   int field) const {
  const KlBATableInfo* const table = getTableInfo(tableIndex);
  const GqDefinitionField* const definition = table ? table->getFieldByID(field) : nullptr;
  // Only dates and numbers can be unreadable. In a field of texts a text is the normal value, and
  // so says nothing about a misfit.
  if (!definition ||
      (definition->type != DataFieldType::dateTime && !isNumberType(definition->type)))
    return std::nullopt;
  const FieldValue value = RecordTransfer(*record.getClient()).load(*definition, record);
  if (!std::holds_alternative<Text>(value)) return std::nullopt;
  return explainMisfit(*definition, value);
}

// With an example that every field of that type takes. Of texts only types of links can be misfits,
// and of numbers that their field could hold only durations.
Text RyInterface::explainMisfit(const GqDefinitionField& field, const FieldValue& value) const {
  if (field.type == DataFieldType::string) {
    return explainLinkType(toDisplayText(value));
  }
  const Text given = toDisplayText(value);
  const bool isDate = field.type == DataFieldType::dateTime;
  // A date that can be read was refused for its year, so the message names the range. With the
  // origin year 2000 that is 2000 to 2135, as the first year counts among the 136.
  if (const std::optional<Text> date = isDate ? readableDate(field, value) : std::nullopt) {
    constexpr int kYears = 136;  // whole ones that the engine's seconds reach
    const int first = getGlobalDataHolder().getGfClient().getOriginYear();
    return formatText(getGlobalDataHolder().getText(RefusalText::yearOutOfRange),
                      {field.name, *date, toText(first), toText(first + kYears - 1)});
  }
  // The order of these cases matters: a number that is valid for its field can only have failed as
  // a duration, so that is asked before its type is blamed.
  const int text = isDate                    ? RefusalText::notDate
                   : isValueOf(field, given) ? RefusalText::noDuration
                   : isWholeType(field.type) ? RefusalText::notWhole
                                             : RefusalText::notNumber;
  return formatText(getGlobalDataHolder().getText(text),
                    {field.name, given, isDate ? exampleOfDate(field, given) : Text(u"1234.5")});
}

Text RyInterface::explainLinkType(TextView unknown) const {
  return formatText(getGlobalDataHolder().getText(RefusalText::noLinkType), {unknown});
}

std::optional<Text> RyInterface::explainLinkEnds(
    const GfDataContainer& record, const std::function<bool(TextView id)>& isNode) const {
  const Text predecessor = getPredecessorIDString(record), successor = getSuccessorIDString(record);
  // Unknown nodes are reported first, the predecessor before the successor. So the test for a link
  // to itself below compares only IDs that exist.
  for (const Text& id : {predecessor, successor}) {
    if (!isNode(id)) return formatText(u"There is no activity \"%1\" to link.", {id});
  }
  if (predecessor != successor) return std::nullopt;
  return formatText(u"The activity \"%1\" can't be linked to itself.", {successor});
}

int RyInterface::getDurationField(const GqTableInfo& table) const {
  const int entry = getEncryptedYcDCEntry(PseudoField::duration);
  // An entry stands for a table and a field together. Without comparing the table, a field with
  // the same number in another table would pass for the duration.
  return entry >= 0 && tableOfEntry(entry) == table.number ? fieldOfEntry(entry) : kNoField;
}

bool RyInterface::isNegativeDuration(const GqTableInfo& table, const GqDefinitionField& field,
                                     const FieldValue& value) const {
  return field.id == getDurationField(table) && isNegative(value);
}

Text RyInterface::explainDuration(const GfDataContainer& record) const {
  const int entry = getEncryptedYcDCEntry(PseudoField::duration);
  const KlBATableInfo* const table = getTableInfo(getMappedTableIndex(TableKind::mainData));
  const GqDefinitionField* const field = table ? table->getFieldByID(fieldOfEntry(entry)) : nullptr;
  const Text duration = field ? record.readEntry(field->id).value_or(Text()) : Text();
  // An empty duration isn't a misfit but means that there is no value to quote, so it gets a
  // message of its own.
  return duration.empty() ? getGlobalDataHolder().getText(RefusalText::notEnoughWork)
                          : explainMisfit(*field, duration);
}

bool RyInterface::refuseValue(TextView message) const {
  setLastError(DataError::badValue, message);
  // The result is the same each time, so that callers can report a misfit and leave with one
  // return statement.
  return false;
}

void RyInterface::setLastError(DataError error, TextView text) const {
  // With no current view, or one that is no ChartView, the error is dropped, and the caller has
  // only its own return value to go by.
  if (auto* const view = dynamic_cast<ChartView*>(getGlobalDataHolder().getCurrentView())) {
    view->setLastError(error, text);
  }
}

// Texts

void RyInterface::updateRelationTypeNames() {
  KlBAIniFile ini(getGlobalDataHolder());
  // The settings are read before the supplied names are taken, so that the latter win. Publishing
  // comes last, since the holder would otherwise get the names from before.
  relationTypes_.readSettings(ini);
  if (const KlBATextEntryHandler* const texts = getGlobalDataHolder().getTextEntryHandler()) {
    relationTypes_.takeSuppliedNames(*texts);
  }
  publishRelationTypes();
}

void RyInterface::publishRelationTypes() {
  std::vector<RelationshipName> names;
  for (const RelationTypes::Type& type : relationTypes_.all()) {
    names.push_back({type.displayName, type.shortText});
  }
  getGlobalDataHolder().setRelationships(std::move(names));
}

std::optional<Text> RyInterface::resolvePlaceholder(TextView placeholder) const {
  for (const auto& entry : *placeholders_) {
    const TextView name = entry->getName();
    // The name matches with or without its leading blank, so both an entry picked from the list
    // and a placeholder found inside a text are recognised.
    if (placeholder != name && placeholder != name.substr(1)) continue;
    // Page numbers aren't known here, so they are passed on in braces, as "{PAGE}". The date is
    // written out at once, in the output format of the settings.
    if (entry->getIDString() != u"SYSTEM_DATE") return u'{' + entry->getIDString() + u'}';
    KlBADateTime now;
    now.setToNow();
    return writeShownDate(getGlobalDataHolder(),
                          now.getLocalTime().value_or(std::chrono::local_seconds()),
                          getGlobalDataHolder().getSettingsData().getDateOutputFormat());
  }
  return std::nullopt;
}

Text RyInterface::replacePlaceholders(TextView text) const {
  Text result;
  for (std::size_t start; (start = text.find(kPlaceholderStart)) != text.npos;) {
    // A second ampersand ends an unfinished placeholder, so that it can't swallow the next one. In
    // "A &[B &[Current page]" the first piece is "&[B ", which stays as it is, and the second is
    // resolved, giving "A &[B {PAGE}".
    const std::size_t end = text.find_first_of(u"]&", start + 1);
    if (end == text.npos) break;
    const std::size_t behind = text[end] == u']' ? end + 1 : end;
    const TextView placeholder = text.substr(start, behind - start);
    // What is inserted goes to the result and isn't searched again. Unknown placeholders are
    // copied as they stand, and each round removes at least one character, so the loop ends.
    result.append(text.substr(0, start))
        .append(resolvePlaceholder(placeholder).value_or(Text(placeholder)));
    text.remove_prefix(behind);
  }
  return result.append(text);
}

}  // namespace app
