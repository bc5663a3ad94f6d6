/*
 * Turns the text of a layout definition into a tree of containers and leaves, and edits such texts
 * without building a tree. buildLayoutTree cuts the text at its four brackets and lets one
 * YcDefParser read the frame first, then the parts above, below, before and after it. The parser
 * eats a view of the current part from the front and keeps the names of all parts, which are views
 * too, so the text must outlive it. The editing functions work on the characters alone and return
 * a new string.
 */
#include "engine/formats/layout_definition.h"

#include <algorithm>
#include <array>
#include <optional>
#include <unordered_set>
#include <vector>

#include "engine/formats/fields/field.h"
#include "foundation/core/characters.h"

namespace engine {
namespace {

constexpr std::size_t nowhere = std::u16string_view::npos;

constexpr std::pair<char16_t, FieldKind> sigils[] = {{u'$', FieldKind::text},
                                                     {u'@', FieldKind::symbol},
                                                     {u'%', FieldKind::filler},
                                                     {u'>', FieldKind::gauge},
                                                     {u'&', FieldKind::legendNode}};

std::optional<FieldKind> kindOfSigil(char16_t unit) {
  for (const auto& [sigil, kind] : sigils) {
    if (unit == sigil) return kind;
  }
  return {};
}

char16_t sigilOf(FieldKind wanted) {
  for (const auto& [sigil, kind] : sigils) {
    if (kind == wanted) return sigil;
  }
  return u'&';
}

bool isNameUnit(char16_t unit) { return unit == u'_' || isAlphanumeric(unit); }
bool isSeparator(char16_t unit) { return unit == u'/' || unit == u'-'; }
Axis directionOf(char16_t separator) { return separator == u'/' ? Axis::x : Axis::y; }

std::u16string_view nameAtStartOf(std::u16string_view text) {
  return {text.begin(), std::find_if_not(text.begin(), text.end(), isNameUnit)};
}

// The position of the field's sigil.
std::size_t findField(std::u16string_view definition, std::u16string_view name) {
  for (std::size_t at = 0; at < definition.size(); ++at) {
    // The whole name must match: "1" is found at 4 in "$10/$1", not at 0.
    if (kindOfSigil(definition[at]) && nameAtStartOf(definition.substr(at + 1)) == name) return at;
  }
  return nowhere;
}

Ref<YcFmtContainer> newGroup(Axis orientation, FormatRegion region) {
  Ref<YcFmtContainer> group = make<YcFmtContainer>();
  group->orientation = orientation;
  group->region = region;
  return group;
}

// That of the first separator outside of all groups.
Axis findFrameOrientation(std::u16string_view body) {
  int depth = 0;
  for (const char16_t unit : body) {
    // In "($00/$01)-$02" the "/" comes at depth 1 and is passed over, so the "-" makes the frame
    // run along y.
    if (depth == 0 && isSeparator(unit)) return directionOf(unit);
    depth += (unit == u'(') - (unit == u')');
  }
  return Axis::y;
}

// Reads the parts of one definition. Its operations answer false for a text outside the grammar.
class YcDefParser {
 public:
  explicit YcDefParser(bool allowsLegendFields) : allowsLegendFields_(allowsLegendFields) {}

  bool readFrame(std::u16string_view body, YcFmtContainer& frame) {
    rest_ = body;
    // At depth 0 readItems also stops at a stray ")", so the text must be used up as well.
    return readItems(frame, 0) && peek() == end;
  }

  // The last separator decides whether its fields follow the parent or get a group of their own.
  bool readSide(std::u16string_view part, FormatRegion region, YcFmtContainer& parent) {
    if (!holdsField(part)) return part.find_first_not_of(u" /-()") == nowhere;
    YcFmtContainer* holder = &parent;
    const std::size_t last = part.find_last_of(u"/-");
    // In the column, which runs along y, "$a-$b" joins the parent directly, while "$a/$b" gets a
    // group along x.
    if (last != nowhere && directionOf(part[last]) != parent.orientation) {
      const Ref<YcFmtContainer> group = newGroup(directionOf(part[last]), region);
      parent.add(group);
      holder = group.get();
    }
    // Parentheses make no groups here; they are skipped like separators.
    for (rest_ = part; peek() != end;) {
      if (isSeparator(rest_[0]) || rest_[0] == u'(' || rest_[0] == u')') {
        rest_.remove_prefix(1);
      } else if (!readField(*holder, region)) {
        return false;
      }
    }
    return true;
  }

  static bool holdsField(std::u16string_view part) {
    return std::ranges::any_of(part, [](char16_t unit) { return kindOfSigil(unit).has_value(); });
  }

 private:
  static constexpr int end = -1;

  // The next unit that is no blank.
  int peek() {
    // For blanks only, find_first_not_of answers npos and the minimum removes all that is left.
    // Unless the answer is end, rest_[0] is the unit found, which the callers rely on.
    rest_.remove_prefix(std::min(rest_.find_first_not_of(u' '), rest_.size()));
    return rest_.empty() ? end : rest_[0];
  }

  // Up to the end of the text or of the group, which must end with an item.
  bool readItems(YcFmtContainer& container, int depth) {
    bool afterItem = false;
    while (peek() != end && rest_[0] != u')') {
      afterItem = !isSeparator(rest_[0]);
      if (!afterItem) {
        rest_.remove_prefix(1);
      } else if (rest_[0] == u'(' ? !readGroup(container, depth + 1)
                                  : !readField(container, FormatRegion::frame)) {
        return false;
      }
    }
    // The frame may be empty or end with a separator, but "()" and "($a/)" are refused.
    return depth == 0 || afterItem;
  }

  bool readGroup(YcFmtContainer& parent, int depth) {
    rest_.remove_prefix(1);
    const Ref<YcFmtContainer> group = newGroup(across(parent.orientation), FormatRegion::frame);
    // The limit bounds the recursion of readGroup and readItems: 100 groups within each other
    // pass, the next one fails.
    if (depth > deepestGroup || !readItems(*group, depth) || peek() != u')') return false;
    rest_.remove_prefix(1);
    parent.add(group);
    return finishItem(*group);
  }

  bool readField(YcFmtContainer& parent, FormatRegion region) {
    const std::optional<FieldKind> kind = kindOfSigil(rest_[0]);
    if (!kind || (kind == FieldKind::legendNode && !allowsLegendFields_)) return false;
    const std::u16string_view name = nameAtStartOf(rest_.substr(1));
    // An empty name counts too, so a second sigil without a name is refused.
    if (!names_.insert(name).second) return false;
    rest_.remove_prefix(1 + name.size());

    const Ref<YcFmtLeaf> leaf = newField(*kind, name);
    leaf->orientation = across(parent.orientation);
    leaf->region = region;
    parent.add(leaf);
    return finishItem(*leaf);
  }

  bool finishItem(YcFmtPartition& item) {
    if (peek() == end || rest_[0] == u')') return true;
    // Two separators in a row mean a line, "/ /" does not. They are left for the caller to skip; a
    // further field without one, as in "$a $b", is refused.
    item.separationLine = rest_.starts_with(u"//") || rest_.starts_with(u"--");
    return isSeparator(rest_[0]);
  }

  const bool allowsLegendFields_;
  std::u16string_view rest_;
  std::unordered_set<std::u16string_view> names_;
};

struct DefinitionParts {
  std::u16string_view before, above, frame, below, after;
};

std::optional<DefinitionParts> cutAtBrackets(std::u16string_view rest) {
  std::array<std::u16string_view, 4> parts;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const std::size_t bracket = rest.find_first_of(u"[]");
    // The brackets must come in this order. A fifth one stays in the last part, where readSide
    // refuses it.
    if (bracket == nowhere || rest[bracket] != u"[[]]"[i]) return {};
    parts[i] = rest.substr(0, bracket);
    rest.remove_prefix(bracket + 1);
  }
  return DefinitionParts{parts[0], parts[1], parts[2], parts[3], rest};
}

// Null for a text outside the grammar.
Ref<YcFmtContainer> assemble(const DefinitionParts& parts, YcDefParser& parser) {
  const Ref<YcFmtContainer> frame = make<YcFramePartition>();
  frame->orientation = findFrameOrientation(parts.frame);
  frame->region = FormatRegion::frame;
  if (!parser.readFrame(parts.frame, *frame)) return nullptr;

  // What stands on two opposite sides of the middle makes a group with it.
  const auto surround = [&](Ref<YcFmtContainer> middle, Axis axis, std::u16string_view first,
                            FormatRegion firstRegion, std::u16string_view last,
                            FormatRegion lastRegion) -> Ref<YcFmtContainer> {
    const Ref<YcFmtContainer> group = newGroup(axis, firstRegion);
    if (!middle || !parser.readSide(first, firstRegion, *group)) return nullptr;
    // Settled before the last part is read, because the middle must stand between the fields of
    // the two sides. When alone, the group is dropped, but the last part is still read, so that a
    // wrong text there fails.
    const bool alone = group->getChildren().empty() && !YcDefParser::holdsField(last);
    if (!alone) group->add(middle);
    if (!parser.readSide(last, lastRegion, *group)) return nullptr;
    return alone ? middle : group;
  };
  const Ref<YcFmtContainer> column =
      surround(frame, Axis::y, parts.above, FormatRegion::above, parts.below, FormatRegion::below);
  const Ref<YcFmtContainer> all = surround(column, Axis::x, parts.before, FormatRegion::before,
                                           parts.after, FormatRegion::after);
  // A null after a failure leaves here too. With no field around it the frame still gets a group,
  // so the root is never the frame itself.
  if (all != frame) return all;

  const Ref<YcFmtContainer> root = newGroup(frame->orientation, FormatRegion::frame);
  root->add(frame);
  return root;
}

}  // namespace

std::u16string normalizeLayoutDef(std::u16string_view definition) {
  // "$a" becomes "[[$a]]", and "$a[$b]$c" becomes "[$a[$b]$c]", so that $a stands above the frame.
  // The difference is signed, so three brackets give 0 and not a huge number.
  const auto missing =
      std::size_t(std::max<std::ptrdiff_t>(2 - std::ranges::count(definition, u'['), 0));
  return std::u16string(missing, u'[').append(definition).append(missing, u']');
}

LayoutTree buildLayoutTree(std::u16string_view definition, bool allowsLegendFields) {
  // Only the counts are compared; ")(" in the frame passes here and fails in the parser.
  if (std::ranges::count(definition, u'(') != std::ranges::count(definition, u')')) {
    return {Result::unbalancedParentheses, nullptr};
  }
  YcDefParser parser(allowsLegendFields);
  const std::optional<DefinitionParts> parts = cutAtBrackets(definition);
  const Ref<YcFmtContainer> root = parts ? assemble(*parts, parser) : nullptr;
  return {root ? Result::ok : Result::badLayoutDefinition, root};
}

bool isFieldName(std::u16string_view name) { return nameAtStartOf(name) == name; }

std::u16string withSeparationLines(std::u16string_view definition, bool on) {
  constexpr std::size_t longestDoubledRun = 3;
  std::u16string edited;
  for (std::size_t at = 0; at < definition.size();) {
    const char16_t unit = definition[at];
    const std::size_t run =
        std::min(definition.find_first_not_of(unit, at), definition.size()) - at;
    at += run;
    if (!isSeparator(unit)) {
      edited.append(run, unit);
    } else if (on) {
      // "/" becomes "//" and "//" becomes "////", but a run of four or more stays, so repeated
      // calls do not lengthen the text without end.
      edited.append(run <= longestDoubledRun ? 2 * run : run, unit);
    } else {
      // Blanks take every second place: "//" becomes "/ ", which finishItem reads as no line, and
      // the length stays the same.
      for (std::size_t i = 0; i < run; ++i) edited += i % 2 == 0 ? unit : u' ';
    }
  }
  return edited;
}

std::u16string withFieldSigil(std::u16string_view definition, std::u16string_view name,
                              FieldKind kind) {
  std::u16string edited(definition);
  const std::size_t at = findField(definition, name);
  if (at != nowhere) edited[at] = sigilOf(kind);
  return edited;
}

std::u16string withoutColumn(std::u16string_view definition, std::u16string_view name) {
  const std::size_t at = findField(definition, name);
  if (at == nowhere) return std::u16string(definition);
  std::u16string_view head = definition.substr(0, at);
  std::u16string_view tail = definition.substr(at + 1 + name.size());
  // One separator goes with the field, by preference the one before it: without b, "$a//$b/$c"
  // becomes "$a/$c". Without a, the one behind goes, which leaves "$b/$c".
  if (head.ends_with(u'/')) {
    head.remove_suffix(head.ends_with(u"//") ? 2 : 1);
  } else if (tail.starts_with(u'/')) {
    tail.remove_prefix(tail.starts_with(u"//") ? 2 : 1);
  }
  return std::u16string(head).append(tail);
}

std::u16string withColumn(std::u16string_view definition, std::u16string_view name, FieldKind kind,
                          const YcFmtLeaf* behind) {
  // A single "/" only where the text has some and none is doubled; "[[$a]]" has none, so a second
  // field there comes with a line.
  const bool withoutLines = definition.find(u"//") == nowhere && definition.find(u'/') != nowhere;
  const std::u16string separator = withoutLines ? u"/" : u"//";
  const std::u16string field = sigilOf(kind) + std::u16string(name);
  std::u16string edited(definition);

  const std::size_t at = behind ? findField(definition, behind->getName()) : nowhere;
  // The separator behind the old field stays and now follows the new one: "$a/$c" becomes
  // "$a/$b/$c".
  if (at != nowhere) return edited.insert(at + 1 + behind->getName().length(), separator + field);
  const std::size_t front = std::min(definition.find_first_not_of(u'['), definition.size());
  return edited.insert(front, YcDefParser::holdsField(definition) ? field + separator : field);
}

}  // namespace engine
