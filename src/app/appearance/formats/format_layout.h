#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "app/appearance/formats/layout_string.h"

namespace app {

enum class LayoutRegion { left = 0, above = 1, inside = 2, below = 3, right = 4 };
enum class Separator : char16_t { none = 0, sideBySide = u'/', stacked = u'-' };

struct GridPosition {
  int column = 0;
  int row = 0;
  bool operator==(const GridPosition&) const = default;
};

// A layout string while it is edited. What is refused changes nothing.
class FormatLayout {
 public:
  struct Token {
    enum class Kind { edge, field, open, close, sideBySide, stacked };
    Kind kind = Kind::edge;
    FormatFieldType type = FormatFieldType::none;
    int number = -1;
  };
  using Tokens = std::vector<Token>;

  // Nothing for a text that breaks the grammar, or names a field twice.
  static std::optional<FormatLayout> parse(TextView text);
  Text toText(bool separatorsVisible) const;

  // Answers the number of the new field; nothing for an unknown position or reference, or when
  // there is no number left.
  std::optional<int> insert(FieldPosition position, int reference, FormatFieldType type,
                            Numbering numbering);

  // The fields behind it count down. A field that is followed by a filler stays, and the filler
  // goes. Answers the number that went; nothing for the only field inside the frame.
  std::optional<int> remove(int field);

  void dropParenthesesAroundSingleFields();

  struct Neighbourhood {
    LayoutRegion region;
    Separator separator;  // the next one behind the field, else the first of its region
  };
  std::optional<Neighbourhood> getFieldRegionAndSeparator(int field) const;
  Separator getRegionSeparator(LayoutRegion region) const;  // of its first field

  // Within its region. `spanOf` tells how many columns a field covers; without it, one.
  GridPosition getGridPosition(int field, const std::function<int(int)>& spanOf = {}) const;

  std::optional<int> getFirstFiller() const;
  // The fields that touch this one on one side. One that stands in a stack has none.
  std::vector<int> getNeighbours(int field, FieldPosition leftOrRight) const;

 private:
  struct Place {
    int region;
    std::size_t index;
    auto operator<=>(const Place&) const = default;
  };
  std::optional<Place> find(int field) const;
  int getHighestNumber() const;
  int getFirstNumberNotBefore(Place place) const;
  void shiftNumbers(int from, int by);

  std::array<Tokens, 5> regions_;
};

}  // namespace app
