#include "app/elements/handler.h"

#include <gtest/gtest.h>

#include "app/elements/caching_attribute.h"
#include "app/elements/portable_text.h"
#include "app/settings/global_data.h"
#include "sample.h"

namespace app::sample {
namespace {

// Each letter is an element with a part and a comment of its own; "A-B" has a gap, in "Ab" the
// second lacks its name, and a repeated one has its number in front: "AB2C".
Text configurationOf(TextView signs) {
  Text text;
  int number = 0;
  for (std::size_t i = 0; i < signs.size(); ++i) {
    const bool repeats = isDigit(signs[i]);
    const Text section = u"Sign_" + toText(repeats ? signs[i] - u'0' : ++number);
    if (repeats) ++i;
    if (signs[i] == u'-') continue;
    const Text name{signs[i]};
    const bool hasName = signs[i] < u'a';
    text += u'[' + section + u"]\n; about " + name +
            (hasName ? u"\nName=" + name : Text(u"\nWidth=1")) + u"\n[" + section +
            u"_State_1]\nHighlightName=" + name + u'\n';
  }
  return text;
}

// The same the other way round. The comment and the part have to belong to the element.
Text signsIn(KlBAIniFile& ini) {
  Text signs;
  for (int number = 1; number < 10; ++number) {
    const Text section = u"Sign_" + toText(number);
    const Text part = valueIn(ini, section + u"_State_1", u"HighlightName");
    if (!ini.existsSection(section)) {
      signs += part == u"<no key>" ? u"-" : u"?";
      continue;
    }
    const Text name = valueIn(ini, section, u"Name");
    const bool fits =
        ini.getContents().find(u'[' + section + u"]\n; about " + part) != Text::npos &&
        (name == part || name == u"<no key>");
    signs += fits ? part : u"?";
  }
  return signs.substr(0, signs.find_last_not_of(u'-') + 1);
}

TEST(Handler, SectionsFollowTheirElementsAndNoneIsLost) {
  const struct {
    TextView before, remove, after;
    int read;
    TextView message;
  } cases[] = {
      {u"ABCD", u"A", u"BCD", 4, u""},
      {u"ABCD", u"BD", u"AC", 4, u""},
      {u"AB-D", u"", u"AB-D", 2, u"[Sign_4] can't be read, since [Sign_3] is missing"},
      {u"AB-DE", u"A", u"B--DE", 2, u"[Sign_4], [Sign_5] can't be read"},
      {u"AbCD", u"", u"AbCD", 1, u"since [Sign_2] has no \"Name\""},
      {u"ABC2X", u"", u"ABC", 3, u""},
      {u"ABC3X", u"C", u"ABX", 3, u""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(toUtf8(c.before) + " without " + toUtf8(c.remove));
    KlBAIniFile ini = KlBAIniFile::scratch(configurationOf(c.before));
    Signs signs;
    testing::internal::CaptureStderr();
    signs.readSettings(ini);
    const std::string messages = testing::internal::GetCapturedStderr();
    EXPECT_NE(messages.find(toUtf8(c.message)), messages.npos) << messages;
    EXPECT_EQ(messages.empty(), c.message.empty()) << messages;
    EXPECT_EQ(signs.getStoredCount(), c.read);

    for (const char16_t name : c.remove) signs.deleteElement(*signs.find(Text{name}));
    signs.writeSettings(ini);
    EXPECT_EQ(toUtf8(signsIn(ini)), toUtf8(c.after));
    signs.writeSettings(ini);
    EXPECT_EQ(toUtf8(signsIn(ini)), toUtf8(c.after)) << "written again";
    KlBAIniFile again = KlBAIniFile::scratch(ini.getContents());
    testing::internal::CaptureStderr();
    signs.readSettings(again);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "it says so itself";
  }
}

// It may be what older versions left of removed elements, which doesn't come back.
TEST(Handler, SectionsAreReadAgainOnceNothingIsMissingBeforeThem) {
  const Text gap = configurationOf(u"A-C");
  Signs signs;
  KlBAIniFile ini = KlBAIniFile::scratch(gap);
  testing::internal::CaptureStderr();
  signs.readSettings(ini);
  testing::internal::GetCapturedStderr();
  EXPECT_NE(ini.getContents(), gap);
  KlBAIniFile filled = KlBAIniFile::scratch(ini.getContents() + configurationOf(u"2B"));
  signs.readSettings(filled);
  EXPECT_EQ(signs.size(), 3);
  EXPECT_EQ(filled.getContents().find(u"Not read"), Text::npos);
}

TEST(Handler, NewElementsPushAsideWhatWasNotRead) {
  KlBAIniFile ini = KlBAIniFile::scratch(configurationOf(u"AB-DE"));
  Signs signs;
  testing::internal::CaptureStderr();
  signs.readSettings(ini);
  for (const auto* const added : {u"X", u"Y"}) {
    signs.addWithDefaults(added);
    signs.getElementList().swapObjects(0, 1);
    signs.writeSettings(ini);
    EXPECT_EQ(toUtf8(signsIn(ini).substr(signs.size())), "-DE");
  }
  signs.readSettings(ini);
  testing::internal::GetCapturedStderr();
  Text names;
  for (const Sign& sign : signs) names += sign.getName();
  EXPECT_EQ(toUtf8(names), "ABXY");
}

TEST(Handler, WritesInteractiveSettingsOnlyAfterAnInteraction) {
  Signs signs(u"[Sign_1]\nName=A\n");
  signs.at(0)->setInt(Sign::kWidth, 55);
  signs.at(0)->setString(Sign::kNote, u"unsaved");
  KlBAIniFile ini = KlBAIniFile::scratch();
  signs.writeInteractiveChanges(ini);
  EXPECT_EQ(ini.getContents(), u"");

  signs.noteInteractiveChange();
  signs.writeInteractiveChanges(ini);
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Width"), u"55");
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Note"), u"<no key>");
}

TEST(Handler, NamesNewElementsAfterTheirType) {
  RyGlobalDataHolder holder;
  ElementHandler<RyHighlight> appearances({.type = ElementType::nodeAppearance}, &holder);
  EXPECT_EQ(appearances.createNewElement().getName(), u"NewNodeappearance");
  EXPECT_EQ(appearances.createNewElement(5).getName(), u"NewNodeappearance1");

  int index = 0;
  EXPECT_EQ(appearances.getNextElement(index, 5), appearances.at(1));
  EXPECT_EQ(appearances.getNextElement(index), nullptr);
  EXPECT_EQ(index, 2);
}

TEST(PortableText, CarriesAnElementWithItsParts) {
  Signs source(
      u"[Sign_1]\nName=A\n[Sign_2]\nName=Ä B\n[Sign_2_State_1]\nHighlightName=Lit\n"
      u"[Sign_2_Look]\nHighlightName=Ä B\n");
  Sign& sign = *source.at(1);
  sign.setString(Sign::kText, u"C:\\1A\\\\0A\tend\\");
  const ExportedElement exported = getElementAsText(source, u"Ä B");
  ASSERT_EQ(exported.status, PortableStatus::done);
  EXPECT_EQ(exported.text.find_first_of(u"\n\t"), Text::npos);
  EXPECT_TRUE(sign.isModified()) << "exporting is not saving";

  Signs target;
  const ImportedElement imported = createElementFromText(target, exported.text);
  ASSERT_EQ(imported.status, PortableStatus::done);
  EXPECT_TRUE(imported.element->isEqual(sign));
}

TEST(PortableText, RefusesWhatDoesNotFitAndChangesNothing) {
  Signs signs(u"[Sign_1]\nName=A\n");
  EXPECT_EQ(getElementAsText(signs, u"").status, PortableStatus::noName);
  EXPECT_EQ(getElementAsText(signs, u"a").status, PortableStatus::noSuchElement);

  ElementHandler<Sign> others({.type = ElementType::box, .baseName = u"Signal"});
  others.addWithDefaults(u"B");
  const Text text = getElementAsText(signs, u"A").text;
  const struct {
    Text text;
    PortableStatus status;
  } cases[] = {
      {text, PortableStatus::nameInUse},
      {text.substr(3), PortableStatus::notAnElementText},
      {u"", PortableStatus::notAnElementText},
      {u":0:", PortableStatus::wrongChecksum},
      {text + u"x", PortableStatus::wrongChecksum},
      {getElementAsText(others, u"B").text, PortableStatus::wrongKind},
  };
  for (const auto& c : cases) EXPECT_EQ(createElementFromText(signs, c.text).status, c.status);
  EXPECT_EQ(signs.size(), 1);
  EXPECT_FALSE(signs.hasChanged());
}

TEST(Entries, AreFoundByKeyThroughAllChanges) {
  RyCachingAttribute list;
  KlBAIniFile ini =
      KlBAIniFile::scratch(u"[L]\nName=L\n1=a,x,y\n2=\"b,c\",z\n3=d\n4=a,shadowed\n6=late,x\n");
  ASSERT_TRUE(list.readSettings(ini, u"L"));
  EXPECT_EQ(list.getIndexForLastMapEntry(), 4);
  EXPECT_EQ(list.lookup(u"a")->value, u"x,y");
  EXPECT_EQ(list.lookup(u"A"), nullptr);
  EXPECT_EQ(list.lookupByValue(u"z")->key, u"b,c");

  EXPECT_EQ(list.setAtOnce(u"d", u"w"), RyCachingAttribute::kKeyInUse);
  EXPECT_EQ(list.update(u"a", u"d", {}), RyCachingAttribute::kKeyInUse);
  EXPECT_EQ(list.update(u"d", {}, u"w"), 2);
  EXPECT_TRUE(list.removeKey(u"a"));
  EXPECT_EQ(list.lookup(u"a")->value, u"shadowed");

  list.removeKey(u"a");
  list.writeSettings(ini, u"L");
  EXPECT_EQ(ini.getContents(), u"[L]\nName=L\n1=\"b,c\",z\n2=d,w\n3=late,x\n");
}

TEST(Entries, AllThatFitAreReadBack) {
  RyCachingAttribute list, again;
  list.setName(u"L");
  int count = 0;
  while (list.addEntry(toText(count), u"x") >= 0) ++count;
  EXPECT_EQ(count, 150);

  KlBAIniFile ini = KlBAIniFile::scratch();
  list.writeSettings(ini, u"L");
  again.readSettings(ini, u"L");
  EXPECT_TRUE(again.isEqual(list));
}

}  // namespace
}  // namespace app::sample
