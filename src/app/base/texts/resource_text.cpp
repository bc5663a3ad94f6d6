/*
 * Looks up texts by number in a table built into the program and fills their places with values.
 * The table must be sorted by number, as the lookup is a binary search; the build stops otherwise.
 * Its texts live as long as the program, so the views handed out stay valid.
 */
#include "app/base/texts/resource_text.h"

#include <algorithm>
#include <iterator>

namespace app {
namespace {

struct ResourceText {
  int id;
  TextView text;
};

constexpr ResourceText kTexts[] = {
#include "app/base/texts/strings_en.inc"
};

constexpr bool isAscending(const ResourceText& a, const ResourceText& b) { return a.id < b.id; }
static_assert(std::is_sorted(std::begin(kTexts), std::end(kTexts), isAscending));

}  // namespace

TextView loadString(int id) {
  const auto* found =
      std::lower_bound(std::begin(kTexts), std::end(kTexts), id,
                       [](const ResourceText& t, int wanted) { return t.id < wanted; });
  return found != std::end(kTexts) && found->id == id ? found->text : TextView();
}

Text formatText(TextView pattern, std::initializer_list<TextView> values) {
  Text result;
  std::size_t next = 0;
  while (!pattern.empty()) {
    const std::size_t plain = std::min(pattern.find(u'%'), pattern.size());
    result.append(pattern.substr(0, plain));
    pattern.remove_prefix(plain);
    if (pattern.empty()) break;

    std::size_t length = 1;  // of the place, or of what stays as it stands
    // An index past the values: whatever keeps it is copied from the pattern unchanged.
    std::size_t value = values.size();
    if (pattern.starts_with(u"%%")) {
      // Drops the first sign; the second is then copied as it stands.
      pattern.remove_prefix(1);
    } else if (pattern.size() > 1 && pattern[1] >= u'1' && pattern[1] <= u'9') {
      length = 2;
      // Numbered places don't move `next`: "%1 %s" puts the first value in twice.
      value = pattern[1] - u'1';
    } else if (pattern.starts_with(u"%s") || pattern.starts_with(u"%d")) {
      length = 2;
      value = next++;
    } else if (pattern.starts_with(u"%ld")) {
      length = 3;
      value = next++;
    }
    // Values go straight to the result, so a "%1" inside one of them is not filled.
    result.append(value < values.size() ? values.begin()[value] : pattern.substr(0, length));
    pattern.remove_prefix(length);
  }
  return result;
}

Text formatText(int id, std::initializer_list<TextView> values) {
  return formatText(loadString(id), values);
}

}  // namespace app
