/*
 * Builds the tables of names at compile time and looks them up in both directions. The names of
 * the layer figures and those of the included list are merged and sorted, so that a name alone is
 * found by binary search. Each category is a short list of its own, searched from the front, by
 * name or by value. A duplicate name or an overfull category stops the build.
 */
#include "app/settings/symbolic_names.h"

#include <algorithm>
#include <array>
#include <initializer_list>

#include "app/base/texts/color_text.h"
#include "foundation/core/characters.h"
#include "vocabulary/layer_figures.h"

namespace app::RyDefineMapper {
namespace {

constexpr TextView kPrefix = u"YC_";

constexpr auto kNamesOfBars = [] {
  using vocabulary::LayerFigure;
  // The size of the array must be a constant, so the figures are counted first; the loop below has
  // to skip the same unnamed ones.
  constexpr auto count = std::ranges::count_if(
      vocabulary::kLayerFigures, [](const LayerFigure& figure) { return !figure.name.empty(); });
  std::array<SymbolicName, count> names;
  auto next = names.begin();
  for (const LayerFigure& figure : vocabulary::kLayerFigures) {
    if (!figure.name.empty()) *next++ = {figure.name, figure.number};
  }
  return names;
}();

constexpr auto kSortedNames = [] {
  constexpr auto others = std::to_array<SymbolicName>({
#include "app/settings/symbolic_names.inc"
  });
  std::array<SymbolicName, kNamesOfBars.size() + others.size()> names;
  // The inner copy returns the place behind the last bar, where the other names go on.
  std::ranges::copy(others, std::ranges::copy(kNamesOfBars, names.begin()).out);
  // findValue relies on this order; its search would miss names in an unsorted table.
  std::ranges::sort(names, {}, &SymbolicName::name);
  return names;
}();
// Comparing neighbours is enough, because sorting has put equal names side by side.
static_assert(std::ranges::adjacent_find(kSortedNames, {}, &SymbolicName::name) ==
              kSortedNames.end());

constexpr std::optional<int> findValue(TextView name) {
  const auto found = std::ranges::lower_bound(kSortedNames, name, {}, &SymbolicName::name);
  // lower_bound gives the first name that isn't less than the one sought, which may be a different
  // one.
  if (found == kSortedNames.end() || found->name != name) return std::nullopt;
  return found->value;
}

struct Category {
  YCDefineContext context;
  std::array<SymbolicName, 64> names{};
  std::size_t count = 0;
};

// A name without a value doesn't compile.
consteval Category category(YCDefineContext context, std::initializer_list<TextView> names) {
  Category made{context};
  // Both `at` beyond 64 names and `value` of a missing one would throw, which a consteval function
  // turns into a compile error.
  for (const TextView name : names) made.names.at(made.count++) = {name, findValue(name).value()};
  return made;
}

consteval Category categoryOfBars() {
  Category made{YCDefineContext::layerShape};
  for (const SymbolicName& name : kNamesOfBars) made.names.at(made.count++) = name;
  return made;
}

constexpr Category kCategories[] = {
    categoryOfBars(),
#include "app/settings/symbolic_categories.inc"
};

}  // namespace

std::optional<int> getValue(TextView name) {
  // For a text of blanks only, find_first_not_of gives npos, and substr would throw; the minimum
  // makes it an empty name instead.
  return findValue(name.substr(std::min(name.find_first_not_of(u' '), name.size())));
}

std::optional<int> getValueIn(YCDefineContext category, TextView name) {
  const std::span<const SymbolicName> names = namesOf(category);
  const auto found = std::ranges::find(names, trimLeft(name), &SymbolicName::name);
  return found == names.end() ? std::nullopt : std::optional(found->value);
}

bool isMisspelt(TextView name) {
  const auto isOfName = [](char16_t unit) {
    return (unit >= u'A' && unit <= u'Z') || isDigit(unit) || unit == u'_';
  };
  // "YC_Late" drops out at its small letters. The colour is asked for last, with 0 standing for
  // none.
  return name.starts_with(kPrefix) && std::ranges::all_of(name, isOfName) && !getValue(name) &&
         KlBATool::getGFCOLOR(name, 0) == 0;
}

TextView getYCDefineString(YCDefineContext category, int value) {
  const std::span<const SymbolicName> names = namesOf(category);
  // If two names of a category share a value, the one listed first is returned.
  const auto found = std::ranges::find(names, value, &SymbolicName::value);
  return found == names.end() ? TextView() : found->name;
}

Text inWords(YCDefineContext category, int value) {
  const TextView name = getYCDefineString(category, value);
  if (name.empty()) return toText(value);
  // Cuts three characters unchecked, so names in categories must begin with the prefix:
  // "YC_CENTER_LEFT" becomes "center left".
  Text words(name.substr(kPrefix.size()));
  for (char16_t& letter : words) letter = letter == u'_' ? u' ' : foundation::toLower(letter);
  return words;
}

std::span<const SymbolicName> namesOf(YCDefineContext category) {
  const Category* found = std::ranges::find(kCategories, category, &Category::context);
  if (found == std::end(kCategories)) return {};
  // The unused rest of the array has empty names with the value 0, which a search for 0 would
  // otherwise find.
  return std::span(found->names).first(found->count);
}

std::span<const SymbolicName> allNames() { return kSortedNames; }

}  // namespace app::RyDefineMapper
