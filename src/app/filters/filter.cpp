/*
 * Keeps a filter's condition as text and as compiled subconditions, and tests objects against the
 * compiled form. `compileCondition` goes from text to `values_` and derives `usedTables_` and
 * `forSummaryBars_`; `writeCondition` makes the text anew and compiles it again. `passes` relies
 * on all of these, so a change to one form must be followed by the matching call. FilteredObject
 * caches what the tests read. While the data tables change, `convertFieldReferences` holds the
 * fields by name and then turns the names back into codes.
 */
#include "app/filters/filter.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/record_transfer.h"
#include "app/filters/condition_text.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "foundation/core/kind_cast.h"
#include "wrapper/data.h"

namespace app {
namespace {

// The table is made at the first call and never destroyed, so filters that go away at the end of
// the program still find it.
const KeyTable& filterKeys() {
  static constexpr Key kKeys[] = {
      {.slot = kIdSlot, .name = u"FilterID", .keepsEmpty = true},
      {.slot = RyFilter::kCondition, .name = u"Condition", .keepsEmpty = true},
      {.slot = RyFilter::kTableName, .name = u"Table", .keepsEmpty = true},
      {.slot = RyFilter::kOptions, .name = u"Options", .keepsEmpty = true},
  };
  static const KeyTable& table = *new KeyTable(kKeys, {.nameKey = u"FilterName"});
  return table;
}

// Answers the compiler's questions about fields from the filter's interface and tables. It refers
// to the filter and copies nothing, so it is made on the spot wherever it is needed.
class DocumentFields : public FieldCatalog {
 public:
  explicit DocumentFields(const RyFilter& filter) : filter_(filter) {}

  FilterType getDataType(int code) const override {
    switch (filter_.getDataTableHandler().getDataTableFieldDataTypeByEncryptedYcDCEntry(code)) {
      case DataFieldType::none:
        return FilterType::none;
      case DataFieldType::integer:
      case DataFieldType::smallInteger:
        return FilterType::integer;
      case DataFieldType::fixedPoint:
        return FilterType::fixedPoint;
      case DataFieldType::dateTime:
        return FilterType::date;
      case DataFieldType::floatingPoint:
        return FilterType::real;
      default:
        return FilterType::string;
    }
  }

  int getCode(AdditionalField field) const override {
    return filter_.getInterface().getAdditionalFieldIndex(field);
  }

  // In a filter for links, a bare field number belongs to the link table and gets that table's
  // index. Codes that already name a table, and negative codes, stay as they are. If there is no
  // link table, the result is `kNone`.
  int completeCode(int number) const override {
    if (filter_.getTableType() != TableKind::relation) return number;
    const int relations = filter_.getInterface().getDataTableYcDCIndex(TableKind::relation);
    if (relations <= 0) return FilterField::kNone;
    return number >= 0 && tableOfEntry(number) == 0 ? encryptYcDCEntry(number, relations) : number;
  }

  int getBaseYear() const override { return filter_.getBaseYear(); }

 private:
  const RyFilter& filter_;
};

}  // namespace

// What filters ask of an object

TextView FilteredObject::getText(int code) const {
  // A list and not a vector: its elements stay put when more are added, so views that were handed
  // out earlier remain good. A field that can't be read is kept as an empty text and isn't read
  // again.
  const auto known = std::ranges::find(texts_, code, &FieldText::code);
  if (known != texts_.end()) return known->text;
  return texts_.emplace_front(FieldText{code, object_.readEntry(code).value_or(Text())}).text;
}

std::int32_t FilteredObject::getInteger(int code) const {
  return object_.readNumberEntry(code, EntryCode::anyInteger).value_or(0);
}

double FilteredObject::getDouble(int code) const { return readNumber(object_, code).value_or(0); }

std::optional<std::chrono::local_seconds> FilteredObject::getTime(int code) const {
  auto known = std::ranges::find(dates_, code, &Date::code);
  if (known == dates_.end()) {
    // The older of the two entries comes to the front and is overwritten. With C asked for, [A, B]
    // becomes [B, A] and then [C, A].
    std::ranges::rotate(dates_, dates_.end() - 1);
    known = dates_.begin();
    *known = {code, {}};
    // 0 seconds mean no date, and that answer is cached too. Other values count from the start of
    // the client's origin year: with 2000 as that year, 86400 is 2 January 2000, 00:00.
    if (const uint32_t seconds =
            object_.readSecondsEntry(code, EntryCode::ownLocalSeconds).value_or(0)) {
      const std::chrono::year origin(
          foundation::kindCast<const RyClient>(object_.getClient())->getOriginYear());
      known->time = std::chrono::local_days(origin / 1 / 1) + std::chrono::seconds(seconds);
    }
  }
  return known->time;
}

// Filters

RyFilter::RyFilter(const RyInterface& interface, const RyDataTableHandler& tables, TableKind table)
    : RyAttribute(filterKeys()), interface_(&interface), tables_(&tables) {
  setElementSubType(static_cast<int>(table));
}

// Sets the kind and its name together, because the name is what `afterReading` finds the kind by.
void RyFilter::setTableType(TableKind table) {
  setElementSubType(static_cast<int>(table));
  setString(kTableName, interface_->getTableName(table));
}

void RyFilter::setDefaults(int table) {
  RyAttribute::setDefaults(table);
  setTableType(table == kNoSubType ? TableKind::mainData : static_cast<TableKind>(table));
  compileCondition();
}

void RyFilter::slotChanged(Slot slot) {
  // `passes` looks at this flag and not at the text of the options, so the two must agree.
  if (slot == kOptions) ignoresCase_ = getString(kOptions).find(u'i') != Text::npos;
}

void RyFilter::afterReading() {
  // Drops a single semicolon at the end. The text is copied first, since `setCondition` replaces
  // the string that the view would otherwise point into.
  if (const Text text = getCondition(); text.ends_with(u';')) {
    setCondition(TextView(text).substr(0, text.size() - 1));
  }
  // Writes the options back in their plain form, "i" or nothing; other letters are dropped.
  setCaseSensitive(!ignoresCase_);
  // A negative answer for the table's name becomes kind 0. The kind must be set before compiling,
  // because field numbers are completed according to it.
  setElementSubType(std::max(interface_->getTableKindByName(getString(kTableName)), 0));
  inputRequested_ = inputCancelled_ = false;
  if (compileCondition()) return;
  KlBAMessenger::showError(
      formatText(u"[%1] Condition=%2 can't be read. Nothing passes the filter \"%3\".",
                 {getSectionName(), getCondition(), getName()}));
}

// Replaces `values_` even if the text is faulty, so a caller that still needs the old
// subconditions must copy them first. What the user answered for input boxes is replaced as well.
bool RyFilter::compileCondition() {
  const DocumentFields catalog(*this);
  CompiledCondition compiled = app::compileCondition(getCondition(), catalog);
  values_ = std::move(compiled.values);
  valid_ = compiled.valid;

  // Only the left sides count; a bar level as an operand doesn't make this a filter for summary
  // bars.
  forSummaryBars_ = std::ranges::any_of(values_.subconditions, [](const Subcondition& one) {
    return one.field.code == FilterField::kSummaryBarLevel;
  });
  usedTables_.clear();
  for (const FilterField* field : values_.fields()) {
    const int table = tableOfEntry(field->code);
    // Lists each table once, and leaves out pseudo fields, the pseudo table and fields without a
    // data type, for which no object has a record that `passes` could ask for.
    const bool isStored = field->code >= 0 && table != interface_->getPseudoDataTableYcDCIndex() &&
                          catalog.getDataType(field->code) != FilterType::none;
    if (isStored && std::ranges::count(usedTables_, table) == 0) usedTables_.push_back(table);
  }
  return valid_;
}

bool RyFilter::writeCondition() {
  setCondition(makeCondition(values_, DocumentFields(*this)));
  // The last connector has no place in the text, and waits for a subcondition that may follow.
  const ConnOp last =
      values_.subconditions.empty() ? ConnOp::end : values_.subconditions.back().connection;
  // Compiling replaces `values_`, which is why the connector was taken before. If it fails, the
  // connector isn't put back.
  if (!compileCondition()) return false;
  if (!values_.subconditions.empty()) values_.subconditions.back().connection = last;
  return true;
}

FilterType RyFilter::getCodeTypeForFieldID(int code) const {
  return app::getCodeTypeForFieldID(DocumentFields(*this), code);
}

int RyFilter::getBaseYear() const {
  return interface_->getGlobalDataHolder().getMasterSettingsData().getGenBaseYear();
}

int RyFilter::completeFieldCode(int number) const {
  return DocumentFields(*this).completeCode(number);
}

// The values come as a copy, so a caller may pass on what `getEditedValues` returned. A reference
// from there to the draft ends once the draft is reset.
bool RyFilter::setEditedValues(RyFilterValueArr values) {
  if (!values.areAllValid()) {
    draft_.emplace(std::move(values));
    return false;
  }
  draft_.reset();
  values_ = std::move(values);
  writeCondition();
  return true;
}

// Without an object the result is true even for an inactive or faulty filter, and `missingDates`
// isn't touched. The cache made here lasts for one call; to test an object with several filters,
// make one FilteredObject and call `passes`.
bool RyFilter::evaluateFilterForDCUser(const GfDCUser* object, int level,
                                       MissingDates* missingDates) const {
  return !object || passes(*object, level, missingDates);
}

bool RyFilter::passes(const FilteredObject& object, int level, MissingDates* missingDates) const {
  // Set first, so that each early return below reports no missing dates.
  if (missingDates) *missingDates = MissingDates::none;
  if (!active_ || !valid_) return false;
  if (hasOpenInput()) {
    // The flag is raised only if there is someone to tell, so a request that is set later still
    // gets its call. `cancelInput` raises it as well, which keeps a cancelled filter quiet.
    if (inputRequest_ && !std::exchange(inputRequested_, true)) inputRequest_(*this);
    return false;
  }
  // A field without a record would read as empty or 0 and might meet a condition such as "= 0". So
  // the object fails here unless each table is its own or has a record.
  for (const int table : usedTables_) {
    const GfDCUser& user = object.get();
    if (table != user.getContextYcDCIndex() && !user.getDataContainer(table)) return false;
  }
  const Verdict verdict = evaluate(values_, object, {ignoresCase_, level, getBaseYear()});
  if (missingDates) *missingDates = verdict.missingDates;
  return verdict.passes;
}

bool RyFilter::evaluateForSummaryBar(int level, const GfDCUser* object) const {
  return forSummaryBars_ && (level < 0 || evaluateFilterForDCUser(object, level));
}

bool RyFilter::hasOpenInput() const {
  return std::ranges::count(values_.subconditions, InputBox::open, &Subcondition::inputBox) > 0;
}

// After a cancel this is false, yet the operand stays open and `passes` keeps failing until an
// answer comes.
bool RyFilter::awaitsInput() const { return hasOpenInput() && !inputCancelled_; }

// Answers go into the compiled form alone. The text keeps asking, and `usedTables_` and
// `forSummaryBars_` stay as last compiled.
void RyFilter::answerInput(RyFilterValueArr values) {
  values_ = std::move(values);
  inputRequested_ = inputCancelled_ = false;
}

void RyFilter::resetInputBoxValues() {
  inputRequested_ = inputCancelled_ = false;
  values_.reopenInputs();
}

// The state of the input boxes is part of `values_` and not of a slot, so it is compared
// separately. Filters with different numbers of subconditions are unequal.
bool RyFilter::isEqual(const KlBANamedObject& other) const {
  const auto* that = dynamic_cast<const RyFilter*>(&other);
  return that && RyAttribute::isEqual(other) &&
         std::ranges::equal(values_.subconditions, that->values_.subconditions, {},
                            &Subcondition::inputBox, &Subcondition::inputBox);
}

void RyFilter::followChanges(const RyAttribute& former, const RyAttribute& present) {
  // This must be a copy, since the getter returns a reference to the string that may change.
  // Compiling only after a real change keeps the answers to input boxes.
  const Text condition = getCondition();
  RyAttribute::followChanges(former, present);
  if (getCondition() != condition) compileCondition();
}

void RyFilter::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  if (!isPartOfDataStructure(descriptor.elementType)) return;
  // The names are there only between the two steps of `convertFieldReferences`; at other times the
  // list is empty and nothing happens.
  for (Text& name : fieldNames_) {
    if (!name.empty()) handleUsageOfName(descriptor, name);
  }
}

// The condition comes first, then the draft. Names are matched to fields by position, so the order
// must be the same in both directions. The pointers end when `values_` or the draft is replaced.
std::vector<FilterField*> RyFilter::getAllFields() {
  std::vector<FilterField*> fields = values_.fields();
  if (draft_) std::ranges::copy(draft_->fields(), std::back_inserter(fields));
  return fields;
}

// Call it with `toNames` before the tables change and with the other direction afterwards. The
// subconditions must not gain or lose fields in between.
void RyFilter::convertFieldReferences(const DataFieldNames& tables, FieldConversion direction) {
  const std::vector<FilterField*> fields = getAllFields();
  const std::vector<Text> names = std::exchange(fieldNames_, {});
  if (direction == FieldConversion::toNames) {
    for (const FilterField* field : fields) {
      // Negative codes get an empty name, which holds their place in the list.
      fieldNames_.push_back(
          field->code < 0 ? Text() : tables.getCombinationByEncryptedYcDCEntry(field->code));
    }
    return;
  }
  // Without a name for each field, the positions mean nothing and the codes stay. The names are
  // used up in either case.
  if (names.size() != fields.size()) return;

  bool moved = false;
  for (std::size_t i = 0; i < fields.size(); ++i) {
    // What had no name stands for no field, or for one that the chart keeps.
    if (splitCombination(names[i]).field.empty()) continue;
    const int code = tables.getEncryptedYcDCEntryByCombination(names[i]);
    moved |= std::exchange(fields[i]->code, code) != code;
  }
  // Copied after the codes were renewed, so that a faulty filter gets its subconditions back with
  // the new codes.
  RyFilterValueArr present = values_;
  // Looks up the name again, as the table may have been renamed.
  setTableType(getTableType());
  // A new code needs a new text. Otherwise the text is just compiled again, which also picks up
  // changed data types and table indexes.
  if (moved && valid_) {
    writeCondition();
  } else if (!compileCondition()) {
    // Of a faulty text only the beginning is compiled, and the rest must not get lost.
    values_ = std::move(present);
  }
}

}  // namespace app
