/*
 * Tests attributes through the sample elements Sign and Signs, whose values lie in numbered slots
 * as texts. Values are read from sections of settings, interpreted on request as numbers, names or
 * answers, and written back when something has changed. A sign also owns parts, a look and a list
 * of states, so equality, changes and references have to reach into them. Elements refer to each
 * other by name, and the later tests follow such names through renaming, moving and deletion.
 */
#include "app/elements/attribute.h"

#include <gtest/gtest.h>

#include "sample.h"

namespace app::sample {
namespace {

// Maps holds a name that begins with another one, an empty item and a blank before the last item,
// for the tests of references. The state's section comes last, so keys appended to this text
// belong to it.
constexpr TextView kFullSign =
    uR"([Sign_1]
Name=Stop
Filter=Late
Fields=0,,-1,<GROUP_TITLE>,1
Maps=Bar,BarX,, Bar
Colors=255,0,0,YC_BLUE,RGB(1,2,3)
Date=2027-03-05
Width=40
Unknown=kept
[Sign_1_Look]
HighlightName=Stop
LineColorField=1
LineColorFieldMap=Lines
[Sign_1_State_1]
HighlightName=Lit
FilterName=Night
)";

// The handler reports by filling in the descriptor: hit tells whether the name is used, and path
// lists the users from the inside out.
KlBAElementUsageCheckAndBreakDescriptor check(RyHandler& handler, ElementType type, Text name,
                                              Text owner = {}) {
  KlBAElementUsageCheckAndBreakDescriptor usage;
  usage.elementType = type;
  usage.name = name;
  usage.ownerName = owner;
  handler.handleElementUsage(usage);
  return usage;
}

void rename(RyHandler& handler, ElementType type, Text name, Text newName, Text owner = {}) {
  KlBAElementUsageRenameElementDescriptor usage;
  usage.elementType = type;
  usage.name = name;
  usage.newName = newName;
  // Old and new owner are the same, so only the name itself changes.
  usage.ownerName = usage.newOwnerName = owner;
  handler.handleElementUsage(usage);
}

TEST(Attribute, ReadsTextsAsNumbersNamesAndAnswers) {
  const struct {
    TextView text;
    int number;  // the defaults are 7
    int symbolic;
    bool yes;
  } cases[] = {
      {u"", 7, 7, false},          {u"0", 0, 7, false},     {u"12abc", 12, 7, false},
      {u"1", 1, 7, true},          {u"yes ", 0, 7, true},   {u" YES", 0, 7, false},
      {u" YC_SOLID", 0, 2, false}, {u"-1.5", -1, 7, false},
  };
  Sign sign;
  for (const auto& c : cases) {
    SCOPED_TRACE(toUtf8(c.text));
    sign.setString(Sign::kText, c.text);
    EXPECT_EQ(sign.getIntWithDefault(Sign::kText, 7), c.number);
    EXPECT_EQ(sign.getYCValue(Sign::kText, 7), c.symbolic);
    EXPECT_EQ(sign.evaluateYesNoString(Sign::kText), c.yes);
  }
  // The sign still holds the text of the last case here, so that case has to stay last.
  EXPECT_EQ(sign.getDoubleWithDefault(Sign::kText, 7), -1.5);
}

// A copy is edited while its source changes.
TEST(Attribute, FollowsTheSourceOfACopy) {
  const struct {
    const char* what;
    Slot slot;
    TextView former, own, present, result;
  } cases[] = {
      {"changed there", Sign::kText, u"A", u"A", u"C", u"C"},
      {"changed here", Sign::kText, u"A", u"B", u"A", u"B"},
      {"changed on both sides", Sign::kText, u"A", u"B", u"C", u"B"},
      {"other items of a list", Sign::kMaps, u"A,B,C", u"A,X,C", u"A,B,Y", u"A,X,Y"},
      {"another length of a list", Sign::kMaps, u"A,B", u"X,B", u"A,B,C", u"X,B,C"},
  };
  for (const auto& c : cases) {
    Sign former, own, present;
    former.setString(c.slot, c.former);
    own.setString(c.slot, c.own);
    present.setString(c.slot, c.present);
    // The former state of the source shows which side changed. What the copy left alone follows
    // the source, and what was edited in the copy stays. Lists are settled item by item: from
    // A,B,C the copy made A,X,C and the source A,B,Y, which gives A,X,Y.
    own.followChanges(former, present);
    EXPECT_EQ(own.getString(c.slot), c.result) << c.what;
  }
}

TEST(Attribute, KeepsListsInOneSlot) {
  Sign sign;
  sign.setYesNoString(Sign::kText, true, 2);
  // Writing item 2 of an empty slot fills up the items before it with empty ones.
  EXPECT_EQ(sign.getString(Sign::kText), u",,YES");
  EXPECT_THROW(sign.setString(Sign::kNote + 1, u"x"), std::out_of_range);
}

TEST(Attribute, RescalesByWholeRatios) {
  const struct {
    int from, to, result;
    bool done;
  } cases[] = {{2, 6, 90, true}, {6, 2, 10, true}, {2, 3, 30, true}, {0, 3, 30, false}};
  // From 2 to 6 the ratio is 3 and the width grows from 30 to 90; from 6 to 2 it shrinks to 10. 2
  // to 3 isn't a whole ratio and 0 can't be divided by, so the width stays and the answer is
  // false.
  for (const auto& c : cases) {
    Sign sign;
    sign.setInt(Sign::kWidth, 30);
    sign.setInt(Sign::kFactor, c.from);
    EXPECT_EQ(sign.rescaleByFactor(Sign::kWidth, Sign::kFactor, c.to), c.done);
    EXPECT_EQ(sign.getInt(Sign::kWidth), c.result) << c.from << " to " << c.to;
  }
}

TEST(Attribute, IsReadAndWrittenByItsTableOfKeys) {
  Signs signs(kFullSign);
  Sign& sign = *signs.at(0);
  EXPECT_EQ(sign.getString(Sign::kText), u"none");
  // Three plain numbers in a row make one colour, so 255,0,0 becomes a single item, and it is
  // saved in that form too.
  EXPECT_EQ(sign.getItems(Sign::kColors),
            (std::vector<Text>{u"RGB(255,0,0)", u"YC_BLUE", u"RGB(1,2,3)"}));
  EXPECT_EQ(sign.getString(Sign::kDate), u"05.03.2027;00:00:00;");
  ASSERT_EQ(sign.states.size(), 1);

  KlBAIniFile ini = KlBAIniFile::scratch(kFullSign);
  EXPECT_FALSE(sign.writeSettings(ini, u"Sign_1")) << "nothing has changed";
  // The sign's own slots are untouched, so it has to ask its states whether to save.
  sign.states.at(0)->setString(RyHighlight::kShadow, u"YES");
  EXPECT_TRUE(sign.writeSettings(ini, u"Sign_1")) << "a part has";
  EXPECT_FALSE(sign.needsSaving());

  // Both slots are emptied, but the filter keeps its key with an empty value while the width loses
  // its key. A key that the table doesn't know stays in the section.
  sign.setString(Sign::kFilter, {});
  sign.setString(Sign::kWidth, {});
  sign.writeSettings(ini, u"Sign_1");
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Filter"), u"");
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Width"), u"<no key>");
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Colors"), u"RGB(255,0,0),YC_BLUE,RGB(1,2,3)");
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Date"), u"2027-03-05");
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Unknown"), u"kept");
  EXPECT_EQ(valueIn(ini, u"Sign_1_State_1", u"Shadow"), u"YES");
}

TEST(Attribute, TellsOfANameThatNobodyKnows) {
  // The complaint is made while the settings are read, so the capture has to start before the
  // signs are built. Shadow=YES is usable and must add nothing to it.
  testing::internal::CaptureStderr();
  const Signs signs(Text(kFullSign) + u"FillPattern=YC_NOPATTERN\nShadow=YES\n");
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "[Sign_1_State_1] FillPattern=YC_NOPATTERN can't be used.\n");
}

// A ribbon shares its section, and takes answers where others take names.
TEST(Attribute, TellsNothingOfAValueThatIsNotItsOwn) {
  const struct {
    HighlightKind kind;
    TextView value;
    std::string told;
  } cases[] = {
      {HighlightKind::ribbon, u"YES", ""},
      {HighlightKind::grid, u"YES", "[Part] 3DEffect=YES can't be used.\n"},
      {HighlightKind::grid, u"No", ""},
      {HighlightKind::grid, u"OFF", ""},
  };
  for (const auto& c : cases) {
    KlBAIniFile ini = KlBAIniFile::scratch(u"[Part]\nName=A\n3DEffect=" + Text(c.value));
    testing::internal::CaptureStderr();
    RyHighlight(c.kind).readSettings(ini, u"Part");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), c.told) << toUtf8(c.value);
  }
}

TEST(Attribute, ACopyIsEqualAndIndependent) {
  Signs signs(kFullSign);
  const Sign& original = *signs.at(0);
  const struct {
    const char* what;
    void (*change)(Sign&);
    bool staysEqual;
  } cases[] = {
      {"a slot", [](Sign& s) { s.setInt(Sign::kWidth, 41); }, false},
      {"a trailing slot", [](Sign& s) { s.setString(Sign::kNote, u"x"); }, true},
      {"the name", [](Sign& s) { s.setName(u"stop"); }, false},
      {"a part", [](Sign& s) { s.look.setLineThickness(3); }, false},
      {"a part's ID", [](Sign& s) { s.look.setIDString(u"x"); }, true},
      {"an element of a list", [](Sign& s) { s.states.at(0)->setLineThickness(3); }, false},
      {"the length of a list", [](Sign& s) { s.states.addWithDefaults(u"Dark"); }, false},
  };
  for (const auto& c : cases) {
    Sign copy = original;
    EXPECT_TRUE(copy.isEqual(original)) << c.what;
    c.change(copy);
    EXPECT_EQ(copy.isEqual(original), c.staysEqual) << c.what;
  }
  EXPECT_TRUE(signs.isEqual(Signs(kFullSign)));
}

TEST(References, AreFoundInListsAndParts) {
  Signs signs(kFullSign);
  EXPECT_TRUE(check(signs, ElementType::map, u"BarX").hit);
  EXPECT_TRUE(check(signs, ElementType::map, u"Lines").hit);
  // Names must match whole and by kind: Ba is just the start of Bar, and Late is used as a filter.
  // The empty name finds nothing although Maps has an empty item.
  EXPECT_FALSE(check(signs, ElementType::map, u"Ba").hit);
  EXPECT_FALSE(check(signs, ElementType::map, u"Late").hit);
  EXPECT_FALSE(check(signs, ElementType::map, u"").hit);

  const auto night = check(signs, ElementType::filter, u"Night");
  // The state that names the filter comes first, then the sign that owns it. The size is asserted
  // because the next lines index into the path.
  ASSERT_EQ(night.path.size(), 2u);
  EXPECT_EQ(night.path[0].name, u"Lit");
  EXPECT_EQ(night.path[1].name, u"Stop");

  Sign& sign = *signs.at(0);
  EXPECT_EQ(sign.getRefElementName(ElementType::filter), u"Late");
  EXPECT_EQ(sign.getRefElementName(ElementType::map, {Sign::kMaps, 1}), u"BarX");
  EXPECT_EQ(sign.getRefElementName(ElementType::map, {RyHighlight::kLineColorFieldMap}), u"Lines");
  // The second item of Fields is empty and gives -1, as for no field. Note refers to no field at
  // all, which has an answer of its own.
  EXPECT_EQ(sign.getRefDataFieldIndex(ElementType::map, {Sign::kFields, 1}), -1);
  EXPECT_EQ(sign.getRefDataFieldIndex(ElementType::map, {Sign::kNote}), Sign::kUnresolvedField);
}

TEST(References, RenamingChangesWholeNamesOnly) {
  Signs signs(kFullSign);
  rename(signs, ElementType::map, u"Bar", u"Task");
  // BarX stays, the empty item keeps its place, and the blank before the last name is gone.
  EXPECT_EQ(signs.at(0)->getString(Sign::kMaps), u"Task,BarX,,Task");
  EXPECT_TRUE(signs.at(0)->isModified());
}

TEST(References, DataFieldsFollowRenamedAndMovedFields) {
  Signs signs(kFullSign);
  // An index means nothing once the list of fields changes, so the references become names first,
  // are renamed, and are then looked up in the new list. There Begin stands at 1 and StartPlan at
  // 2, so 0 and 1 become 1 and 2. Empty items, -1 and <GROUP_TITLE> name no field and pass through
  // unchanged.
  signs.convertDataFieldReferences(FieldList({u"Main:Start", u"Main:StartPlan"}),
                                   FieldConversion::toNames);
  EXPECT_TRUE(check(signs, ElementType::dataTableField, u"Start", u"Main").hit);
  EXPECT_FALSE(check(signs, ElementType::dataTableField, u"Start", u"Other").hit);
  EXPECT_TRUE(check(signs, ElementType::dataTable, u"Main").hit);
  rename(signs, ElementType::dataTableField, u"Start", u"Begin", u"Main");
  rename(signs, ElementType::dataTable, u"Main", u"Tasks");
  signs.convertDataFieldReferences(FieldList({u"Tasks:New", u"Tasks:Begin", u"Tasks:StartPlan"}),
                                   FieldConversion::toIndexes);

  const Sign& sign = *signs.at(0);
  EXPECT_EQ(sign.getString(Sign::kFields), u"1,,-1,<GROUP_TITLE>,2");
  EXPECT_EQ(sign.getString(Sign::kField), u"");
  EXPECT_EQ(sign.look.getString(RyHighlight::kLineColorField), u"2");
}

TEST(References, TheCachedElementIsAlwaysTheOneThatIsNamed) {
  ElementHandler<RyAttribute> filters({.type = ElementType::filter});
  Sign sign;
  sign.setString(Sign::kFilter, u"Late");
  // This search fails, and the failure must not be remembered: the same name has to be found as
  // soon as the element is added.
  EXPECT_EQ(filters.findReferredBy(sign), nullptr);

  RyAttribute& late = filters.addWithDefaults(u"Late");
  RyAttribute& early = filters.addWithDefaults(u"Early");
  EXPECT_EQ(filters.findReferredBy(sign), &late);
  // The copied handler has elements of its own. Searching there must not make the next search in
  // filters return one of them.
  const ElementHandler<RyAttribute> edited = filters;
  EXPECT_EQ(edited.findReferredBy(sign), edited.at(0));

  EXPECT_EQ(filters.findReferredBy(sign), &late);
  // The sign still says Late, so the element found before no longer fits and must not be returned
  // from memory.
  late.setName(u"Later");
  EXPECT_EQ(filters.findReferredBy(sign), nullptr);
  sign.setRefElementName(ElementType::filter, u"Early");
  EXPECT_EQ(filters.findReferredBy(sign), &early);
  // After the deletion a remembered pointer would lead to an element that is gone.
  filters.deleteElement(early);
  EXPECT_EQ(filters.findReferredBy(sign), nullptr);
}

}  // namespace
}  // namespace app::sample
