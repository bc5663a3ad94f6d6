#include "app/data/relation_list_text.h"

#include "app/data/interface/project_export.h"
#include "app/data/relation_types.h"

namespace app {
namespace {

constexpr TextView kTypeInitials = u"AESFN";
constexpr std::size_t kTypeLength = 2;
constexpr TextView kLagUnitInitials = u" dtmMWhS";

TextView takeFront(TextView& text, std::size_t length) {
  const TextView front = text.substr(0, length);
  text.remove_prefix(front.size());
  return front;
}

bool beginsWithSign(TextView text) { return text.starts_with(u'+') || text.starts_with(u'-'); }

bool beginsWithType(TextView text) {
  return !text.empty() && kTypeInitials.find(text[0]) != TextView::npos;
}

// The longest text for a type with which this one begins; else two letters that look like one.
TextView takeType(TextView& text, const RelationTypes& types) {
  std::size_t length = beginsWithType(text) ? kTypeLength : 0;
  for (const RelationTypes::Type& type : types.all()) {
    for (const TextView spelled : {TextView(type.shortText), TextView(type.valueString)}) {
      if (spelled.size() > length && text.starts_with(spelled)) length = spelled.size();
    }
  }
  return takeFront(text, length);
}

void readLag(ListedLink& item, TextView text) {
  item.lag = takeFront(text, text.find_first_of(kLagUnitInitials));
  item.lagUnit = trimLeft(text);
}

// Such as "5SS+2d". What doesn't begin with a number is the ID of a node that is gone.
ListedLink readCompactItem(TextView piece, const RelationTypes& types) {
  const TextView path = takeFront(piece, piece.rfind(u'\\') + 1);

  ListedLink item{.id = Text(takeFront(piece, piece.find_first_not_of(u"0123456789.")))};
  if (item.id.empty()) return {.id = Text(piece)};
  if (!path.empty()) item.project = projectNameOf(path.substr(0, path.size() - 1));
  item.type = takeType(piece, types);
  readLag(item, piece);
  return item;
}

}  // namespace

std::vector<ListedLink> parseRelationList(
    TextView list, char16_t separator, const RelationTypes& types,
    const std::function<bool(TextView id, TextView project)>& isNode) {
  list = trim(list);
  if (list.size() >= 2 && list.starts_with(u'"')) list = list.substr(1, list.size() - 2);

  std::vector<ListedLink> items;
  for (; !list.empty(); takeFront(list, 1)) {
    const TextView piece = trim(takeFront(list, list.find(separator)));
    if (piece.empty()) continue;
    ListedLink* const last = items.empty() ? nullptr : &items.back();

    if (last && last->project.empty() && isNode(last->id, piece)) {
      last->project = piece;
    } else if (isNode(piece, {})) {
      items.push_back({.id = Text(piece)});
    } else if (last && beginsWithSign(piece)) {
      readLag(*last, piece);
    } else if (last && types.find(piece)) {
      last->type = piece;
    } else {
      items.push_back(readCompactItem(piece, types));
    }
  }
  return items;
}

}  // namespace app
