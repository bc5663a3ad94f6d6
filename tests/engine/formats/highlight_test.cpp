/*
 * Checks how a highlight's look is resolved: unset values come from the default highlight, a data
 * record can name the colour, and highlights are overlaid by priority. Slots hold a plain
 * highlight or a shared combination, which takes up later changes of its parts when
 * updateCombinations is called.
 */
#include "engine/formats/format_fixture.h"

namespace engine {
namespace {

class Highlight : public FormatFixture {
 protected:
  Ref<YcHilite> with(const HiliteValues& values) {
    const Ref<YcHilite> made = make<YcHilite>(system.get());
    made->values = values;
    return made;
  }
};

TEST_F(Highlight, WhatItLeavesUnsetComesFromTheDefault) {
  EXPECT_EQ(hilite->getLineStyle(), KlLineAttributes{});
  EXPECT_EQ(hilite->getFillStyle().color1, Color::white);
  // Values merge one by one: width 3 comes from the default, the dashed type from the highlight
  // itself.
  YcHilite::getDefaultHilite(system.get()).values.line.thickness = 3;
  hilite->values.line.type = LineType::dashed;
  EXPECT_EQ(hilite->getStrikeLineStyle(), (KlLineAttributes{.width = 3, .type = LineType::dashed}));
  hilite->values.line.color.index = Color::none;
  EXPECT_EQ(hilite->getLineStyle().type, LineType::none);
}

TEST_F(Highlight, DataFieldsNameColoursOfThePalette) {
  // Data field 20001 leads to container 2, entry 1 of the record. Entry 0 holds 5, so reading the
  // wrong entry would show.
  hilite->values.fill[0] = {Color::red, 20001};
  const std::pair<const char16_t*, int> cases[] = {{u"12", 12},
                                                   {u"0", Color::red},
                                                   {u"", Color::red},
                                                   {u"-3", Color::red},
                                                   {u"900", Color::red}};
  for (const auto& [entry, color] : cases) {
    DataRecord record;
    record.set(2, recordOf({u"5", entry}).at(0));
    EXPECT_EQ(hilite->getFillColor(0, &record), color) << KlString(entry).toUtf8();
  }
  const DataRecord withoutThatContainer = recordOf({u"5", u"5"});
  EXPECT_EQ(hilite->getFillColor(0, &withoutThatContainer), Color::red);
}

TEST_F(Highlight, AColourAndItsDataFieldAreOverlaidTogether) {
  const auto bound = with({.line = {{4, 0}}, .priority = 10});
  const auto pattern = with({.fillPattern = FillPattern::horizontal, .priority = 20});
  const auto colored = with({.line = {{7}}, .priority = 30});
  const DataRecord record = recordOf({u"12"});

  const Ref<YcHilite> patterned = pattern->combineWith(*bound);
  EXPECT_EQ(patterned->getLineColor(), 4);
  EXPECT_EQ(patterned->getLineColor(&record), 12);
  EXPECT_EQ(patterned->getFillPattern(), FillPattern::horizontal);
  // Colour 7 has no data field of its own and displaces the one bound at lower priority; had that
  // survived, the record would give 12.
  EXPECT_EQ(colored->combineWith(*patterned)->getLineColor(&record), 7);
}

TEST_F(Highlight, SlotsShareCombinationsAndCountTheirUses) {
  const auto low = with({.line = {{Color::red}}, .priority = 1});
  const auto high = with({.priority = 2});
  HiliteSlot first(low.get()), second(high.get());
  EXPECT_TRUE(first.add(*high));
  EXPECT_TRUE(second.add(*low));
  EXPECT_FALSE(second.add(*low));
  EXPECT_EQ(first.get(), second.get());

  high->values.line.color.index = Color::green;
  high->updateCombinations();
  EXPECT_EQ(first->getLineColor(), Color::green);
  // Priority 3 lifts low above high's 2, so red wins again in the combination that both slots
  // share.
  low->values.priority = 3;
  low->updateCombinations();
  EXPECT_EQ(first->getLineColor(), Color::red);

  EXPECT_TRUE(first.remove(*low));
  EXPECT_FALSE(first.remove(*low));
  EXPECT_EQ(first.get(), high.get());
  // The second slot still holds the combination, which counts as a use of low until that slot is
  // emptied.
  EXPECT_TRUE(low->isUsed());
  second = nullptr;
  EXPECT_FALSE(low->isUsed());
  EXPECT_TRUE(first.remove(*high));
  EXPECT_FALSE(first);
  EXPECT_FALSE(high->isUsed());
}

}  // namespace
}  // namespace engine
