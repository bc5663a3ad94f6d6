#include "app/data/relation_list_text.h"

#include <algorithm>
#include <optional>

#include "app/data/interface/project_export.h"
#include "app/data/relation_types.h"
#include "foundation/core/characters.h"

namespace app {
namespace {

constexpr TextView kDigits = u"0123456789.";
// Where a list has none of its own separators. Names may have blanks.
constexpr TextView kDividers[] = {u",;", u",; "};

TextView takeFront(TextView& text, std::size_t length) {
  const TextView front = text.substr(0, length);
  text.remove_prefix(front.size());
  return front;
}

bool beginsWithSign(TextView text) { return text.starts_with(u'+') || text.starts_with(u'-'); }

Text withoutBlanks(TextView text) {
  Text dense(text);
  std::erase_if(dense, isSpace);
  return dense;
}

// The longest text for a type with which this one begins.
TextView takeType(TextView& text, const RelationTypes& types) {
  std::size_t length = 0;
  for (const RelationTypes::Type& type : types.all()) {
    for (const TextView spelled : {TextView(type.code), TextView(type.germanCode),
                                   TextView(type.shortText), TextView(type.valueString)}) {
      if (spelled.size() > length && equalIgnoringCase(spelled, text.substr(0, spelled.size())))
        length = spelled.size();
    }
  }
  return takeFront(text, length);
}

// A number with or without a unit, such as "+2d". Nothing is taken from what is none.
void readLag(ListedLink& item, TextView text) {
  const Text dense = withoutBlanks(text);
  TextView unit = dense;
  const TextView sign = takeFront(unit, beginsWithSign(unit) ? 1 : 0);
  const TextView number = takeFront(unit, unit.find_first_not_of(u"0123456789.,"));
  const bool isLag =
      !number.empty() && isDigit(number[0]) && std::ranges::all_of(unit, foundation::isLetter);
  item.isUnclear = !isLag && !dense.empty();
  if (!isLag) return;
  item.lag = Text(sign).append(number);
  item.lagUnit = unit;
}

std::vector<TextView> partsOf(TextView piece, TextView dividers) {
  std::vector<TextView> parts;
  for (; !piece.empty(); takeFront(piece, 1)) {
    const TextView part = trim(takeFront(piece, piece.find_first_of(dividers)));
    if (!part.empty()) parts.push_back(part);
  }
  return parts;
}

TextView numberBefore(TextView text) { return text.substr(0, text.find_first_not_of(kDigits)); }

// Such as "A1000FS+2d", where A1000 is a node. "A1000-7" is another one, and no lag. It is unclear
// when a type stands there, and the lag behind it can't be read.
std::optional<ListedLink> readNamedItem(TextView piece, const RelationTypes& types,
                                        const IsListedNode& isNode) {
  constexpr std::size_t kLongestItem = 300;  // the time grows with the square
  std::optional<ListedLink> withoutType;     // "PAY-1FS" is rather PAY-1 than PAY
  if (piece.size() > kLongestItem) return withoutType;
  for (std::size_t end = piece.size(); end-- > 1;) {
    TextView rest = trimLeft(piece.substr(end));
    ListedLink item{.id = Text(trimRight(piece.substr(0, end)))};
    item.type = takeType(rest, types);
    rest = trimLeft(rest);
    const bool hasType = !item.type.empty(), hasSign = beginsWithSign(rest);
    if (!hasType && (withoutType || !hasSign)) continue;
    readLag(item, rest);
    const bool isLink =
        item.isUnclear ? hasType && hasSign : hasType || rest[0] == u'+' || !item.lagUnit.empty();
    if (!isLink || !isNode(item.id, {})) continue;
    if (hasType) return item;
    withoutType = std::move(item);
  }
  return withoutType;
}

// Whether it may be meant to name nodes, as "9,3SS" does where there is only a 3.
bool mayNameNode(TextView piece, const RelationTypes& types, const IsListedNode& isNode) {
  return std::ranges::any_of(kDividers, [&](TextView dividers) {
    return std::ranges::any_of(partsOf(piece, dividers), [&](TextView part) {
      const TextView number = numberBefore(part);
      return isNode(part, {}) || (!number.empty() && isNode(number, {})) ||
             readNamedItem(part, types, isNode);
    });
  });
}

// Such as "5SS+2d". What names no node and doesn't begin with a number is the ID of one that isn't
// there, and what goes on with something else may be one.
ListedLink readCompactItem(TextView piece, const RelationTypes& types, const IsListedNode& isNode) {
  std::optional<ListedLink> named = readNamedItem(piece, types, isNode);
  if (named && !named->isUnclear) return *std::move(named);
  const TextView path = takeFront(piece, piece.rfind(u'\\') + 1);
  const TextView whole = piece;

  ListedLink item{.id = Text(takeFront(piece, numberBefore(piece).size()))};
  if (item.id.empty()) return {.id = Text(whole), .isUnclear = mayNameNode(whole, types, isNode)};
  if (!path.empty()) item.project = projectNameOf(path.substr(0, path.size() - 1));
  piece = trimLeft(piece);
  item.type = takeType(piece, types);
  piece = trimLeft(piece);
  if (item.type.empty() && !piece.empty() && !beginsWithSign(piece)) item.isUnclear = true;
  if (!item.isUnclear) readLag(item, piece);
  if (!item.isUnclear) return item;
  item.isUnclear = isNode(item.id, item.project) || mayNameNode(whole, types, isNode);
  return item.type.empty() ? ListedLink{.id = Text(whole), .isUnclear = item.isUnclear} : item;
}

// The parts of "1,2"; nothing unless each is the ID of a node.
std::vector<TextView> nodesIn(TextView piece, const IsListedNode& isNode) {
  for (const TextView dividers : kDividers) {
    std::vector<TextView> parts = partsOf(piece, dividers);
    if (std::ranges::all_of(parts, [&](TextView part) { return isNode(part, {}); })) return parts;
  }
  return {};
}

}  // namespace

std::vector<ListedLink> parseRelationList(TextView list, char16_t separator,
                                          const RelationTypes& types, const IsListedNode& isNode) {
  list = trim(list);
  if (list.size() >= 2 && list.starts_with(u'"')) list = list.substr(1, list.size() - 2);

  std::vector<ListedLink> items;
  const char16_t* begin = list.data();  // of the last item
  const auto add = [&](ListedLink item, const char16_t* at) {
    items.push_back(std::move(item));
    begin = at;
  };
  for (TextView rest = list; !rest.empty();) {
    const TextView whole = takeFront(rest, rest.find(separator));
    const TextView piece = trim(whole);
    ListedLink* const last = items.empty() ? nullptr : &items.back();

    if (piece.empty()) {
      // It stands for a type or a lag that the last one has not.
    } else if (last && last->project.empty() && isNode(last->id, piece)) {
      last->project = piece;
    } else if (isNode(piece, {})) {
      add({.id = Text(piece)}, whole.data());
    } else if (last && beginsWithSign(piece)) {
      readLag(*last, piece);
    } else if (last && types.find(piece)) {
      last->type = piece;
    } else if (const std::vector<TextView> parts = nodesIn(piece, isNode); !parts.empty()) {
      for (const TextView part : parts) {
        add({.id = Text(part)}, part.data());
        items.back().text = part;
      }
    } else {
      add(readCompactItem(piece, types, isNode), whole.data());
    }
    if (!items.empty()) items.back().text.assign(begin, whole.data() + whole.size());
    takeFront(rest, 1);
  }
  if (!items.empty()) items.back().text.assign(begin, list.data() + list.size());
  return items;
}

}  // namespace app
