#include "app/elements/handler.h"

#include <gtest/gtest.h>

#include "app/elements/caching_attribute.h"
#include "app/elements/portable_text.h"
#include "app/settings/global_data.h"
#include "sample.h"

namespace app::sample {
namespace {

TEST(Handler, ReadsUpToTheFirstGapAndRemovesOneSectionBehindItsList) {
  KlBAIniFile ini = KlBAIniFile::scratch(
      u"[Sign_1]\nName=A\n[Sign_2]\nName=B\n[Sign_3]\nName=C\n[Sign_5]\nName=E\n");
  Signs signs;
  EXPECT_TRUE(signs.readSettings(ini));
  EXPECT_EQ(signs.getReadCount(), 3);

  signs.deleteElement(*signs.find(u"A"));
  signs.writeSettings(ini);
  EXPECT_EQ(valueIn(ini, u"Sign_1", u"Name"), u"B");
  EXPECT_FALSE(ini.existsSection(u"Sign_3"));
  EXPECT_TRUE(ini.existsSection(u"Sign_5"));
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
  Signs source(u"[Sign_1]\nName=A\n[Sign_2]\nName=Ä B\n[Sign_2_State_1]\nHighlightName=Lit\n"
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
      {text, PortableStatus::notCreated},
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
      KlBAIniFile::scratch(u"[L]\nName=L\n1=a,x,y\n2=\"b,c\",z\n3=d\n4=a,shadowed\n6=lost,x\n");
  ASSERT_TRUE(list.readSettings(ini, u"L"));
  EXPECT_EQ(list.getIndexForLastMapEntry(), 3);
  EXPECT_EQ(list.lookup(u"a")->value, u"x,y");
  EXPECT_EQ(list.lookupByValue(u"z")->key, u"b,c");
  EXPECT_EQ(list.lookup(u"A"), nullptr);

  EXPECT_EQ(list.setAtOnce(u"d", u"w"), RyCachingAttribute::kKeyInUse);
  EXPECT_EQ(list.update(u"a", u"d", {}), RyCachingAttribute::kKeyInUse);
  EXPECT_EQ(list.update(u"d", {}, u"w"), 2);
  EXPECT_TRUE(list.removeKey(u"a"));
  EXPECT_EQ(list.lookup(u"a")->value, u"shadowed");

  list.removeKey(u"a");
  list.writeSettings(ini, u"L");
  EXPECT_EQ(ini.getContents(), u"[L]\nName=L\n1=\"b,c\",z\n2=d,w\n");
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
