/*
 * Turns the layout text of a format into tokens for five regions, the inside of the frame and what
 * lies around it, and edits, queries and writes them back as text. Parsing refuses a text that
 * breaks the grammar or names a field twice, and the other methods rely on both. Edits look up a
 * field by number, change the tokens of its region and then, where asked, renumber so that the
 * numbers follow the order of the text. Positions in a region go stale with each insertion or
 * removal, so they are looked up again afterwards.
 */
#include "app/appearance/formats/format_layout.h"

#include <algorithm>
#include <bitset>
#include <map>

#include "app/settings/tools.h"

namespace app {
namespace {

using Token = FormatLayout::Token;
using Tokens = FormatLayout::Tokens;
using Kind = Token::Kind;

constexpr int kInside = static_cast<int>(LayoutRegion::inside);
// Each bracket ends one region, so four brackets part five. "$00[[$01]]" has $00 in the first
// region, $01 in the third and nothing in the others.
constexpr TextView kBrackets = u"[[]]";
// Lies below the real numbers, which start at 0. `find` refuses it, `shiftNumbers` passes it by,
// and `getHighestNumber` starts from it, so that the next number after none is 0.
constexpr int kUnnumbered = -1;

bool isField(const Token& token) { return token.kind == Kind::field; }
bool isSeparator(Kind kind) { return kind == Kind::sideBySide || kind == Kind::stacked; }
int depthChange(Kind kind) { return kind == Kind::open ? 1 : kind == Kind::close ? -1 : 0; }

// Answers `edge` past the end, as `kindBefore` does at the start, so callers can look at
// neighbours without checking bounds.
Kind kindAt(const Tokens& tokens, std::size_t index) {
  return index < tokens.size() ? tokens[index].kind : Kind::edge;
}
Kind kindBefore(const Tokens& tokens, std::size_t index) {
  return index == 0 ? Kind::edge : tokens[index - 1].kind;
}

// Items and separators must take turns, and parentheses pair.
std::optional<Tokens> parseRegion(TextView text) {
  Tokens tokens;
  int depth = 0;
  // True at the start, after a separator and after an opening parenthesis. This one flag decides
  // which characters are allowed next.
  bool expectsItem = true;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    if (!expectsItem && (unit == u'/' || unit == u'-')) {
      tokens.push_back({unit == u'/' ? Kind::sideBySide : Kind::stacked});
      expectsItem = true;
    } else if (unit == (expectsItem ? u'(' : u')')) {
      // An opening parenthesis still expects an item and a closing one still expects a separator,
      // so the flag stays as it is. A closing parenthesis without a partner makes the depth
      // negative and ends the parsing.
      tokens.push_back({expectsItem ? Kind::open : Kind::close});
      if ((depth += depthChange(tokens.back().kind)) < 0) return {};
    } else {
      // A field takes three characters, its type and two digits: "$07" is type $ with number 7.
      // The loop itself steps over one of them, hence the `i += 2` below.
      const TextView field = text.substr(i, 3);
      const int number = getFieldIndexByName(field.substr(1));
      const FormatFieldType type = getFieldType(field, number);
      if (!expectsItem || type == FormatFieldType::none) return {};
      tokens.push_back({Kind::field, type, number});
      expectsItem = false;
      i += 2;
    }
  }
  // An empty region is valid. "($00" fails by its depth and "$00/" because an item is still
  // expected.
  if (depth != 0 || (expectsItem && !tokens.empty())) return {};
  return tokens;
}

Text regionText(const Tokens& tokens) {
  Text text;
  for (const Token& token : tokens) {
    switch (token.kind) {
      case Kind::field:
        text += char16_t(token.type) + getFieldNameByIndex(token.number);
        break;
      case Kind::open:
        text += u'(';
        break;
      case Kind::close:
        text += u')';
        break;
      case Kind::sideBySide:
        text += u'/';
        break;
      case Kind::stacked:
        text += u'-';
        break;
      case Kind::edge:
        break;
    }
  }
  return text;
}

// Without the parentheses that make no difference.
void simplify(Tokens& tokens) {
  // The simplification works on text, so the tokens go there and back. If the result cannot be
  // parsed, the tokens stay as they were.
  const Text text = RyTool::simplifyLayoutText(regionText(tokens));
  if (std::optional<Tokens> simple = parseRegion(text)) tokens = std::move(*simple);
}

// Right becomes left and below becomes above, so that each rule is needed for one side only.
void mirror(Tokens& tokens) {
  // Reversing also turns the parentheses round, so they are swapped back into pairs:
  // "$00/($01-$02)" becomes "($02-$01)/$00". Doing it twice restores the original, which
  // `insertBeside` relies on.
  std::ranges::reverse(tokens);
  for (Token& token : tokens) {
    if (depthChange(token.kind) != 0)
      token.kind = token.kind == Kind::open ? Kind::close : Kind::open;
  }
}

struct TokenRange {
  std::size_t begin;
  std::size_t end;
};

// The field or group that begins at `begin`.
TokenRange itemAt(const Tokens& tokens, std::size_t begin) {
  // `begin` must be at a field or an opening parenthesis. The loop tests at its end, so a lone
  // field gives a range of one token; "($01-$02)/$03" from 0 gives 0 to 5.
  std::size_t end = begin;
  int depth = 0;
  do {
    depth += depthChange(tokens[end++].kind);
  } while (depth > 0);
  return {begin, end};
}

// Walking back, a closing parenthesis lowers the depth, so groups that end before the token cancel
// out. Nothing is returned for a token at the outermost level.
std::optional<std::size_t> findEnclosingGroup(const Tokens& tokens, std::size_t index) {
  for (int depth = 0; index-- > 0;) {
    if ((depth += depthChange(tokens[index].kind)) > 0) return index;
  }
  return {};
}

// What lies between the two stacking separators of the outermost level around a token.
TokenRange topLevelRow(const Tokens& tokens, std::size_t index) {
  // Goes from item to item, so separators inside groups are not seen. In "$00/$01-$02" the row
  // around $01 is 0 to 3. The loop has no other end, so `index` must lie within the tokens.
  for (std::size_t begin = 0, item = 0;;) {
    const std::size_t end = itemAt(tokens, item).end;
    item = end + 1;
    if (kindAt(tokens, end) == Kind::sideBySide) continue;
    if (index < end) return {begin, end};
    begin = item;
  }
}

// The direction of the group that a field stands in; `edge` when it is alone there.
Kind directionAt(const Tokens& tokens, std::size_t index) {
  if (isSeparator(kindBefore(tokens, index))) return kindBefore(tokens, index);
  return isSeparator(kindAt(tokens, index + 1)) ? kindAt(tokens, index + 1) : Kind::edge;
}

void enclose(Tokens& tokens, TokenRange range) {
  // The closing parenthesis goes in first; the other way round, `range.end` would be off by one.
  tokens.insert(tokens.begin() + range.end, {Kind::close});
  tokens.insert(tokens.begin() + range.begin, {Kind::open});
}

// Before what a new field goes.
enum class Reach { cell, group, row, region };

// The rules only know how to insert before something. `mirrored` makes the same rule insert behind
// it, and `outerRegion` differs from the inside only for the positions outside the frame.
struct Insertion {
  FieldPosition position;
  Kind separator;
  Reach reach;
  bool mirrored;
  int outerRegion = kInside;
};

constexpr Insertion kInsertions[] = {
    {FieldPosition::left, Kind::sideBySide, Reach::cell, false},
    {FieldPosition::right, Kind::sideBySide, Reach::cell, true},
    {FieldPosition::above, Kind::stacked, Reach::group, false},
    {FieldPosition::below, Kind::stacked, Reach::group, true},
    {FieldPosition::outsideLeft, Kind::sideBySide, Reach::cell, false, int(LayoutRegion::left)},
    {FieldPosition::outsideRight, Kind::sideBySide, Reach::cell, true, int(LayoutRegion::right)},
    {FieldPosition::outsideAbove, Kind::stacked, Reach::group, false, int(LayoutRegion::above)},
    {FieldPosition::outsideBelow, Kind::stacked, Reach::group, true, int(LayoutRegion::below)},
    {FieldPosition::splitAbove, Kind::stacked, Reach::cell, false},
    {FieldPosition::splitBelow, Kind::stacked, Reach::cell, true},
    {FieldPosition::lineAbove, Kind::stacked, Reach::row, false},
    {FieldPosition::lineBelow, Kind::stacked, Reach::row, true},
    {FieldPosition::endOfRegion, Kind::sideBySide, Reach::region, true},
};

// Makes the parentheses that are needed, and answers where the new field goes.
std::size_t makeRoomBefore(Tokens& tokens, std::size_t reference, const Insertion& insertion) {
  const Kind direction = directionAt(tokens, reference);
  // True when the neighbours of the field run in the other direction than the new separator, which
  // is when parentheses are needed.
  const bool runsAcross = direction != Kind::edge && direction != insertion.separator;
  switch (insertion.reach) {
    case Reach::cell:
      if (!runsAcross) return reference;
      // Only the field itself is split: $02 to the left of $01 in "$00-$01" gives "$00-($02/$01)".
      // The place is one further on because of the new parenthesis.
      enclose(tokens, {reference, reference + 1});
      return reference + 1;
    case Reach::group:
      if (!runsAcross) return reference;
      // The new field goes before the whole group: $02 above $01 in "$00/$01" gives
      // "$02-($00/$01)". At the outermost level the group has to be made first.
      if (const auto group = findEnclosingGroup(tokens, reference)) return *group;
      enclose(tokens, {0, tokens.size()});
      return 0;
    case Reach::row: {
      const TokenRange row = topLevelRow(tokens, reference);
      // A row that is already a single field or group needs no further parentheses.
      if (itemAt(tokens, row.begin).end != row.end) enclose(tokens, row);
      return row.begin;
    }
    case Reach::region:
      break;
  }
  return 0;
}

void insertBeside(Tokens& tokens, int reference, const Insertion& insertion, const Token& field) {
  if (insertion.mirrored) mirror(tokens);
  // The callers make sure that the reference is in these tokens. It is looked up after mirroring,
  // as that moves it.
  const std::size_t index = std::ranges::find(tokens, reference, &Token::number) - tokens.begin();
  const std::size_t place = makeRoomBefore(tokens, index, insertion);
  // To put $02 to the right of $00 in "$00/$01", the mirrored "$01/$00" becomes "$01/$02/$00",
  // which mirrored back is "$00/$02/$01".
  tokens.insert(tokens.begin() + place, {field, Token{insertion.separator}});
  if (insertion.mirrored) mirror(tokens);
}

// Outside the frame a new field goes between the frame and what is there.
void insertNextToFrame(Tokens& tokens, Insertion insertion, const Token& field) {
  if (tokens.empty()) return tokens.push_back(field);
  // Left of and above the frame, the last field is nearest to it, otherwise the first. Flipping
  // `mirrored` then puts the new field on the side towards the frame: "$03" on the left becomes
  // "$03/$05".
  const int nearest = insertion.mirrored
                          ? std::ranges::find_if(tokens, isField)->number
                          : std::find_if(tokens.rbegin(), tokens.rend(), isField)->number;
  insertion.mirrored = !insertion.mirrored;
  insertBeside(tokens, nearest, insertion, field);
}

std::map<int, GridPosition> placeInGrid(const Tokens& tokens,
                                        const std::function<int(int)>& spanOf) {
  struct Group {
    int firstColumn;
    int widestEnd;
  };
  std::map<int, GridPosition> places;
  // The first entry stands for the region itself, so `back()` is valid outside parentheses too,
  // and a size of 1 means the outermost level.
  std::vector<Group> groups(1);
  GridPosition next;
  for (const Token& token : tokens) {
    if (isField(token)) {
      places[token.number] = next;
      next.column += spanOf ? spanOf(token.number) : 1;
    } else if (token.kind == Kind::open) {
      groups.push_back({next.column, next.column});
    } else if (token.kind == Kind::close) {
      // What follows a group starts behind its widest line, which need not be the last one.
      next.column = std::max(next.column, groups.back().widestEnd);
      groups.pop_back();
    } else if (token.kind == Kind::stacked) {
      groups.back().widestEnd = std::max(next.column, groups.back().widestEnd);
      next.column = groups.back().firstColumn;
      // Only stacking at the outermost level starts a new grid row. In "$00/($01-$02/$03)/$04" all
      // fields are in row 0, with the columns 0, 1, 1, 2 and 3.
      next.row += groups.size() == 1;
    }
  }
  return places;
}

Separator firstSeparator(const Tokens& tokens, std::size_t from) {
  for (std::size_t i = from; i < tokens.size(); ++i) {
    if (tokens[i].kind == Kind::sideBySide) return Separator::sideBySide;
    if (tokens[i].kind == Kind::stacked) return Separator::stacked;
  }
  return Separator::none;
}

}  // namespace

std::optional<FormatLayout> FormatLayout::parse(TextView text) {
  Text bare(text);
  std::erase_if(bare, [](char16_t unit) { return isSpace(unit) || unit == u'<' || unit == u'>'; });
  bare = makeFieldSeparatorsInvisible(bare);

  FormatLayout layout;
  // Shared by the five regions, so a number used inside the frame cannot come again outside it.
  std::bitset<kMaxFormatFields> named;
  TextView rest = bare;
  for (std::size_t region = 0; region < layout.regions_.size(); ++region) {
    const bool isLast = region == kBrackets.size();
    // A missing bracket makes the whole text invalid; the last region has none behind it and takes
    // the rest.
    const std::size_t end = isLast ? rest.size() : rest.find(kBrackets[region]);
    if (end == TextView::npos) return {};
    std::optional<Tokens> tokens = parseRegion(rest.substr(0, end));
    if (!tokens) return {};
    for (const Token& token : *tokens) {
      if (!isField(token)) continue;
      if (named[token.number]) return {};
      named.set(token.number);
    }
    layout.regions_[region] = std::move(*tokens);
    rest.remove_prefix(isLast ? end : end + 1);
  }
  return layout;
}

// The four brackets are written even when the outer regions are empty, as `parse` needs them.
Text FormatLayout::toText(bool separatorsVisible) const {
  Text text = regionText(regions_.front());
  for (std::size_t i = 0; i < kBrackets.size(); ++i) {
    text += kBrackets[i] + regionText(regions_[i + 1]);
  }
  return separatorsVisible ? makeFieldSeparatorsVisible(text) : text;
}

std::optional<int> FormatLayout::insert(FieldPosition position, int reference, FormatFieldType type,
                                        Numbering numbering) {
  const auto insertion = std::ranges::find(kInsertions, position, &Insertion::position);
  const std::optional<Place> place = find(reference);
  // Being above the numbers in use, this one is unique, so the new field can be found again after
  // the insertion.
  const int nextFree = getHighestNumber() + 1;
  if (insertion == std::end(kInsertions) || !place || nextFree >= kMaxFormatFields) return {};

  const Token field{Kind::field, type, nextFree};
  // If the reference already stands outside the frame, the new field goes beside it in the same
  // region.
  if (place->region == kInside && insertion->outerRegion != kInside) {
    insertNextToFrame(regions_[insertion->outerRegion], *insertion, field);
  } else {
    insertBeside(regions_[place->region], reference, *insertion, field);
  }
  if (numbering == Numbering::appended) return nextFree;

  const Place added = *find(nextFree);
  Token& token = regions_[added.region][added.index];
  // The number is taken away while the others move, so that `shiftNumbers` does not move the new
  // field too. "$00/$02/$01" with $02 new becomes "$00/$01/$02", and the answer is 1.
  token.number = kUnnumbered;
  const int number = getFirstNumberNotBefore(added);
  shiftNumbers(number, 1);
  return token.number = number;
}

std::optional<int> FormatLayout::remove(int field) {
  std::optional<Place> place = find(field);
  if (!place) return {};
  // The frame must keep at least one field, so the last one inside is not removed.
  if (place->region == kInside && std::ranges::count_if(regions_[kInside], isField) < 2) return {};
  const auto isFiller = [&](const std::optional<Place>& at) {
    return at && regions_[at->region][at->index].type == FormatFieldType::filler;
  };
  // A filler with the next number is removed in place of the field, so the number returned can
  // differ from the one asked for.
  if (!isFiller(place) && isFiller(find(field + 1))) ++field;

  // A field alone in parentheses has no separator beside it, and removing it would leave an empty
  // pair. This moves tokens, hence the new lookup.
  dropParenthesesAroundSingleFields();
  place = find(field);
  Tokens& tokens = regions_[place->region];
  TokenRange gone{place->index, place->index + 1};
  // One separator must go with the field, the one before it if there is one: "$00/$01/$02" without
  // $01 is "$00/$02", and then "$00/$01" after renumbering.
  if (isSeparator(kindBefore(tokens, gone.begin))) {
    --gone.begin;
  } else if (isSeparator(kindAt(tokens, gone.end))) {
    ++gone.end;
  }
  tokens.erase(tokens.begin() + gone.begin, tokens.begin() + gone.end);
  simplify(tokens);
  shiftNumbers(field, -1);
  return field;
}

void FormatLayout::dropParenthesesAroundSingleFields() {
  for (Tokens& tokens : regions_) {
    Tokens kept;
    for (const Token& token : tokens) {
      // If an opening parenthesis stands before the last token kept, that token is alone in its
      // pair. Since the pair is dropped at once, nested ones such as "(($00))" dissolve from the
      // inside out.
      if (token.kind == Kind::close && kindBefore(kept, kept.size() - 1) == Kind::open) {
        kept.erase(kept.end() - 2);
      } else {
        kept.push_back(token);
      }
    }
    tokens = std::move(kept);
  }
}

std::optional<FormatLayout::Neighbourhood> FormatLayout::getFieldRegionAndSeparator(
    int field) const {
  const std::optional<Place> place = find(field);
  if (!place) return {};
  const LayoutRegion region{place->region};
  // The last field of a region has no separator behind it and gets the first one of the region
  // instead; a field that is alone there gets none.
  const Separator behind = firstSeparator(regions_[place->region], place->index);
  return Neighbourhood{region, behind == Separator::none ? getRegionSeparator(region) : behind};
}

Separator FormatLayout::getRegionSeparator(LayoutRegion region) const {
  return firstSeparator(regions_[static_cast<int>(region)], 0);
}

GridPosition FormatLayout::getGridPosition(int field, const std::function<int(int)>& spanOf) const {
  const std::optional<Place> place = find(field);
  return place ? placeInGrid(regions_[place->region], spanOf)[field] : GridPosition();
}

// Goes by the order of the regions and tokens, not by the lowest number.
std::optional<int> FormatLayout::getFirstFiller() const {
  for (const Tokens& tokens : regions_) {
    const auto filler = std::ranges::find(tokens, FormatFieldType::filler, &Token::type);
    if (filler != tokens.end()) return filler->number;
  }
  return {};
}

std::vector<int> FormatLayout::getNeighbours(int field, FieldPosition leftOrRight) const {
  const std::optional<Place> place = find(field);
  if (!place) return {};
  // Works on a copy, since mirroring for the left side must not change the layout.
  Tokens tokens = regions_[place->region];
  std::size_t index = place->index;
  if (leftOrRight == FieldPosition::left) {
    mirror(tokens);
    index = tokens.size() - 1 - index;
  }
  // Only a separator directly behind the field counts, so the last field of a group has no
  // neighbour here even if something follows the group.
  if (kindAt(tokens, index + 1) != Kind::sideBySide) return {};

  const TokenRange next = itemAt(tokens, index + 2);
  std::vector<int> touching;
  for (const auto& [number, position] :
       placeInGrid({tokens.begin() + next.begin, tokens.begin() + next.end}, {})) {
    // Column 0 of the next item is what touches the field: for $00 in "$00/($01-$02/$03)" these
    // are $01 and $02, but not $03. The numbers come in ascending order from the map.
    if (position.column == 0) touching.push_back(number);
  }
  return touching;
}

std::optional<FormatLayout::Place> FormatLayout::find(int field) const {
  // A negative number ends the search at once, as it could otherwise match a token without a field
  // number.
  for (int region = 0; region < std::ssize(regions_) && field >= 0; ++region) {
    const Tokens& tokens = regions_[region];
    const auto token = std::ranges::find(tokens, field, &Token::number);
    if (token != tokens.end()) return Place{region, std::size_t(token - tokens.begin())};
  }
  return {};
}

int FormatLayout::getHighestNumber() const {
  int highest = kUnnumbered;
  for (const Tokens& tokens : regions_) {
    for (const Token& token : tokens) highest = std::max(highest, token.number);
  }
  return highest;
}

int FormatLayout::getFirstNumberNotBefore(Place place) const {
  // Ends at the latest with the first number that is not in use. It expects numbers that follow
  // the text, since it stops at the first field behind the place.
  for (int number = 0;; ++number) {
    const std::optional<Place> other = find(number);
    if (!other || place < *other) return number;
  }
}

// With 1 it opens a gap at `from` for a new field, with -1 it closes the one that a removed field
// has left.
void FormatLayout::shiftNumbers(int from, int by) {
  for (Tokens& tokens : regions_) {
    for (Token& token : tokens) {
      if (token.number >= from) token.number += by;
    }
  }
}

}  // namespace app
