/*
 * Reads lists of sort fields from text, writes them back, and puts nodes or records in order by
 * them. To compare objects, SortKeys first reads each one's value in each sort field and turns it
 * into a key; `order` then sorts indexes by these keys, and `compare` takes the same path with
 * just two objects. The data type of a field and the TextOrder decide the kind of key, so the keys
 * of one field are alike for all objects.
 */
#include "app/data/sort_handler.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <cwchar>
#include <limits>
#include <numeric>
#include <string>
#include <variant>

#include "app/base/dates/date_time.h"
#include "app/base/texts/comma_list.h"
#include "app/data/data_table_handler.h"
#include "app/data/field_reference.h"
#include "app/data/record_transfer.h"
#include "wrapper/data.h"

namespace app {
namespace {

// A value as it is compared: a number or date, a collation key, or a structure code. Doubles hold
// every whole number and date exactly.
using SortKey = std::variant<double, std::wstring, Text>;

// Joins a surrogate pair into one wide character, 0xD83D 0xDE00 into 0x1F600; half a pair is taken
// as it is. The transformed keys compare character by character as the locale would order the
// texts, so a sort needs no collation in each comparison.
std::wstring collationKey(TextView text) {
  std::wstring wide;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool isPair =
        (text[i] & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
    wide += isPair ? 0x10000 + ((text[i] & 0x3FF) << 10 | (text[i + 1] & 0x3FF)) : text[i];
    if (isPair) ++i;
  }
  // The first call only measures. The second is given one character more for the closing zero,
  // which lands on the string's own terminator.
  std::wstring key(wcsxfrm_l(nullptr, wide.c_str(), 0, processLocale()), L'\0');
  wcsxfrm_l(key.data(), wide.c_str(), key.size() + 1, processLocale());
  return key;
}

SortKey readSortKey(const GfEntries& object, int field, DataFieldType type, TextOrder texts) {
  switch (type) {
    case DataFieldType::none:
      // With structure codes, a field without a type gives all objects the same key and so has no
      // influence; otherwise it is read as a number.
      if (texts == TextOrder::structureCodes) return 0.0;
      [[fallthrough]];
    case DataFieldType::integer:
    case DataFieldType::smallInteger:
      return static_cast<double>(object.readNumberEntry(field).value_or(0));
    case DataFieldType::dateTime:
      return static_cast<double>(object.readSecondsEntry(field).value_or(0));
    case DataFieldType::fixedPoint:
    case DataFieldType::decimal:
    case DataFieldType::floatingPoint: {
      const double number = readNumber(object, field).value_or(0);
      // NaN is unordered against every number, which would break the strict order that sorting
      // needs. As minus infinity it goes before all finite numbers.
      return std::isnan(number) ? -std::numeric_limits<double>::infinity() : number;
    }
    default: {
      Text text = object.readEntry(field).value_or(Text());
      return texts == TextOrder::collated ? SortKey(collationKey(text)) : SortKey(std::move(text));
    }
  }
}

// The values of some objects in the fields of a specification.
class SortKeys {
 public:
  SortKeys(const std::vector<SortInfo>& infos, char16_t delimiter, const RyDataTableHandler& tables,
           std::span<const GfEntries* const> objects, TextOrder texts)
      : infos_(infos), delimiter_(delimiter), keys_(objects.size() * infos.size()) {
    // The client comes from the first object, so an empty list has to leave here.
    if (objects.empty()) return;
    const QuietErrors mayBeMissing(*objects.front()->getClient());
    // Field by field, so that each type is looked up once, though the keys lie object by object:
    // with 2 fields, field 1 of object 3 is at 3 * 2 + 1 = 7.
    for (std::size_t i = 0; i < infos.size(); ++i) {
      const DataFieldType type =
          tables.getDataTableFieldDataTypeByEncryptedYcDCEntry(infos[i].field);
      for (std::size_t object = 0; object < objects.size(); ++object) {
        keys_[object * infos.size() + i] =
            readSortKey(*objects[object], infos[i].field, type, texts);
      }
    }
  }

  // The first field that differs decides; later ones count only on a tie.
  int compare(std::size_t a, std::size_t b) const {
    const std::size_t count = infos_.size();
    for (std::size_t i = 0; i < count; ++i) {
      if (const int order = compare(keys_[a * count + i], keys_[b * count + i])) {
        return infos_[i].direction == SortInfo::kDescending ? -order : order;
      }
    }
    return 0;
  }

 private:
  int compare(const SortKey& a, const SortKey& b) const {
    // A Text key arises only for structure codes, and both keys belong to the same field, so `b`
    // holds one too.
    if (const Text* const code = std::get_if<Text>(&a)) {
      return compareStructureCodes(*code, std::get<Text>(b), delimiter_);
    }
    const std::partial_ordering order = a <=> b;
    return order < 0 ? -1 : order > 0 ? 1 : 0;
  }

  const std::vector<SortInfo>& infos_;
  char16_t delimiter_;
  std::vector<SortKey> keys_;  // object by object
};

// "12/d" and "12/D" are descending, "12" and "12/" ascending. Another character is kept, to be
// written back as it came.
char16_t directionOfItem(TextView item) {
  const std::size_t slash = item.find(u'/');
  if (slash == item.npos || slash + 1 == item.size()) return SortInfo::kAscending;
  return item[slash + 1] == u'd' ? SortInfo::kDescending : item[slash + 1];
}

// A negative position marks the end of the list. Asking on yields empty items, so a shorter list
// can run beside a longer one.
Text nextSortItem(TextView list, int& position, char16_t separator) {
  return position < 0 ? Text() : KlBATool::getNextSubString(list, position, separator);
}

}  // namespace

int compareStructureCodes(TextView a, TextView b, char16_t delimiter) {
  for (TextView* const code : {&a, &b})
    if (code->ends_with(delimiter)) code->remove_suffix(1);
  // Up to here both codes are the same, so the part with the later end is the longer one. "1.9"
  // and "1.10" differ at 2, where the parts end at 3 and 4: "1.9" goes first.
  const std::size_t at = std::ranges::mismatch(a, b).in1 - a.begin();
  const auto rank = [&](TextView code) {
    const std::size_t endOfPart = std::min(code.find(delimiter, at), code.size());
    // A code that ends here ranks with 0, below the delimiter, so "1.2" goes before "1.2.1".
    return std::pair(endOfPart, at < code.size() ? code[at] : u'\0');
  };
  return rank(a) < rank(b) ? -1 : rank(b) < rank(a) ? 1 : 0;
}

void RySortHandler::addSortInfos(TextView text) {
  text = trimLeft(text);
  Text fields(text);
  Text secondFields;
  // A digit or a minus starts a plain list; the minus is that of an unset field, "-1/A". Otherwise
  // "Level:3/A in X:5/D,6" gives the fields "5/D,6" and the second fields "3/A".
  if (!text.empty() && !isDigit(text.front()) && text.front() != u'-') {
    int position = 0;
    nextSortItem(text, position, u':');  // its name
    const Text source = nextSortItem(text, position, u':');
    const std::size_t in = source.find(u" in ");
    if (in == source.npos) return;
    secondFields = source.substr(0, in);
    fields = nextSortItem(text, position, u':');
  }
  for (int position = 0, secondPosition = 0; position >= 0;) {
    const Text item = nextSortItem(fields, position, u',');
    const Text second = nextSortItem(secondFields, secondPosition, u',');
    // Both lists have moved on by now, so a skipped item doesn't shift the pairs behind it. An
    // item without a partner is its own second field.
    if (item.empty()) continue;
    addSortInfo({toInt(item), directionOfItem(item), toInt(second.empty() ? item : second)});
  }
}

Text RySortHandler::getSortInfos(bool withUnsetFields) const {
  Text text;
  for (const SortInfo& info : infos_) {
    if (info.field < 0 && !withUnsetFields) continue;
    if (!text.empty()) text += u',';
    text += toText(info.field) + u'/' + info.direction;
  }
  return text;
}

SortInfo RySortHandler::getSortInfo(int index) const {
  return index >= 0 && index < std::ssize(infos_) ? infos_[index] : SortInfo{.direction = u' '};
}

bool RySortHandler::setSortInfo(int index, int field, char16_t direction) {
  if (index < 0) return false;
  // Entries added on the way are unset and ascending. The list grows even if neither value is
  // taken.
  if (index >= std::ssize(infos_)) infos_.resize(index + 1);
  SortInfo& info = infos_[index];
  const bool hasField = field >= kNoField;
  const bool hasDirection = direction == SortInfo::kAscending || direction == SortInfo::kDescending;
  if (hasField) info.field = info.secondField = field;
  if (hasDirection) info.direction = direction;
  if (!hasField && !hasDirection) info = {};
  return hasField || hasDirection;
}

int RySortHandler::compare(const RyDataTableHandler& tables, const GfEntries& a, const GfEntries& b,
                           TextOrder texts) const {
  const GfEntries* const both[] = {&a, &b};
  return SortKeys(infos_, codeDelimiter_, tables, both, texts).compare(0, 1);
}

std::vector<std::size_t> RySortHandler::order(const RyDataTableHandler& tables,
                                              std::span<const GfEntries* const> objects,
                                              TextOrder texts) const {
  const SortKeys keys(infos_, codeDelimiter_, tables, objects, texts);
  std::vector<std::size_t> indexes(objects.size());
  std::iota(indexes.begin(), indexes.end(), 0);
  // Equal objects go neither way, so the stable sort leaves them in the order in which they came.
  const auto goesBefore = [&](std::size_t a, std::size_t b) { return keys.compare(a, b) < 0; };
  // Most plans come in the order of their codes.
  if (!std::ranges::is_sorted(indexes, goesBefore)) std::ranges::stable_sort(indexes, goesBefore);
  return indexes;
}

}  // namespace app
