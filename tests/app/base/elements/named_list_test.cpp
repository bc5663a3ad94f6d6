/*
 * Exercises named elements, the lists that own them, the search for references between elements,
 * and lists filled from text resources. Most tests build a list from short texts and then look
 * elements up by name, id, tag or identity. The usage tests send a descriptor through a list: each
 * element passes it on to the lists it owns and then compares its own reference, so one walk
 * serves both checking and renaming. The resource tests read entries by number until an end mark.
 */
#include "app/base/elements/named_list.h"

#include <gtest/gtest.h>

#include "app/base/texts/resource_list.h"

namespace app {
namespace {

constexpr ElementType kSomeType{7};

// Each text has the form name;id;tags, where the later parts may be missing. The elements are made
// without a type and get the one of the list when they are added.
KlBAListItemObList listOf(std::initializer_list<TextView> qualifiedNames,
                          ElementType type = kSomeType) {
  KlBAListItemObList list(type);
  for (const TextView name : qualifiedNames) {
    list.AddTail(std::make_unique<KlBAListItemObject>(name));
  }
  return list;
}

TEST(NamedObject, CarriesThreeTextsInOne) {
  const KlBAListItemObject element(u"\"a name\";id");
  EXPECT_EQ(element.getName(), u"a name");
  EXPECT_EQ(element.getIDString(), u"id");
  // The quotes are gone, and the missing third text counts as empty, which leaves a semicolon at
  // the end.
  EXPECT_EQ(element.getQualifiedName(), u"a name;id;");
}

TEST(NamedObject, CopiesAreEqualButForTheMappingStatus) {
  KlBAListItemObject element(u"a;id;text");
  element.setElementSubType(3);
  element.setMappingStatus(EnumMappingStatus::constant);
  KlBAListItemObject copy(element);
  // The copy has lost the mapping status and is equal nevertheless, so isEqual leaves that status
  // out. Names are compared with their case, as the change from a to A shows.
  EXPECT_TRUE(copy.isEqual(element));
  EXPECT_EQ(copy.getMappingStatus(), EnumMappingStatus::unknown);
  copy.setName(u"A");
  EXPECT_FALSE(copy.isEqual(element));
  copy.copy(element, true);
  EXPECT_TRUE(copy.isEqual(element));
}

TEST(NamedObject, WatchersSeeItGo) {
  auto element = std::make_unique<KlBAListItemObject>(u"a");
  const Watched<KlBAListItemObject> watched(element.get());
  const Watched<KlBAListItemObject> copy = watched;
  {
    // A copied element must not take over the watchers of its source. If it did, the end of this
    // block would clear them while the watched element still lives.
    const KlBAListItemObject other(*element);  // its end is none of ours
  }
  EXPECT_EQ(watched.get(), element.get());
  element.reset();
  EXPECT_EQ(watched.get(), nullptr);
  // A copied watcher is told of the end as well, although only the first one was made from the
  // element.
  EXPECT_EQ(copy.get(), nullptr);
  EXPECT_EQ(Watched<KlBAListItemObject>().get(), nullptr);
}

TEST(NamedList, FindsElements) {
  const KlBAListItemObList list = listOf({u"Bar;1;AB+", u"bar;2;A+B", u"Line;3"});
  EXPECT_EQ(list.getIndexByName(u"bar", Match::exact), 1);
  // Without regard to case both Bar and bar fit, and the first in the list wins.
  EXPECT_EQ(list.getIndexByName(u"BAR", Match::ignoreCase), 0);
  EXPECT_EQ(list.getIndexByName(u"BAR", Match::exact), -1);
  EXPECT_FALSE(list.isNameInUse(u""));
  EXPECT_EQ(list.getObjectByIDString(u"3")->getElementType(), kSomeType);
  EXPECT_EQ(list.getObjectByIDString(u""), nullptr);
  // The third text is split at plus signs and compared tag by tag. A+B contains the tag A, but AB+
  // contains AB, so the element at index 1 is found.
  EXPECT_EQ(list.getObjectByTaggedText(u"A"), list.getObjectByIndex(1));
  EXPECT_EQ(list.getObjectByIndex(3), nullptr);
  // Objects are found by identity, so the same name in another list does not count. The temporary
  // list lives until the end of the statement, which keeps the pointer valid.
  EXPECT_EQ(list.getIndexByObject(listOf({u"Bar"}).getObjectByIndex(0)), -1);
}

TEST(NamedList, CountsNamesUp) {
  KlBAListItemObList list = listOf({u"Layer", u"Layer1", u"x99999999999999999999"});
  EXPECT_EQ(list.makeUniqueName(u"Free"), u"Free");
  // Names collide regardless of case: layer meets Layer, layer1 meets Layer1, and layer2 is the
  // first one free.
  EXPECT_EQ(list.makeUniqueName(u"layer"), u"layer2");
  // The name layer2 was only proposed and not added, yet the list goes on counting from it.
  EXPECT_EQ(list.makeUniqueName(u"Layer"), u"Layer3") << "the counter stays";
  list.AddTail(std::make_unique<KlBAListItemObject>(u"Layer3"));
  EXPECT_EQ(list.makeUniqueName(u"Layer3"), u"Layer4");
  // So many digits do not fit into a number, so they remain part of the name and the counter of
  // the list is appended. It stood at 3, because Layer4 came from the digits of Layer3, and 4 is
  // next.
  EXPECT_EQ(list.makeUniqueName(u"x99999999999999999999"), u"x999999999999999999994");
  list.AddTail(std::make_unique<KlBAListItemObject>(u"41"));
  EXPECT_EQ(list.makeUniqueName(u"41"), u"42");
}

TEST(NamedList, ComparesAndRearranges) {
  KlBAListItemObList list = listOf({u"a", u"b"});
  EXPECT_TRUE(list.isEqual(listOf({u"a", u"b"})));
  EXPECT_FALSE(list.isEqual(listOf({u"a"})));
  list.swapObjects(0, 1);
  // Index 2 is behind the end of a list of two, so this call changes nothing.
  list.swapObjects(0, 2);
  EXPECT_TRUE(list.isEqual(listOf({u"b", u"a"})));
  // The list gives up ownership and the caller holds the element from here on. Removing it a
  // second time yields null, because the list no longer knows it.
  const std::unique_ptr<KlBAListItemObject> removed = list.remove(list.getObjectByIndex(0));
  EXPECT_EQ(removed->getName(), u"b");
  EXPECT_EQ(list.remove(removed.get()), nullptr);
  list.AddHead(std::make_unique<KlBAListItemObject>(u"first"));
  EXPECT_EQ(list.getIndexByName(u"a", Match::exact), 1);
}

// Refers to elements by name, or owns a list whose elements do.
class User : public KlBAListItemObject {
 public:
  User(TextView name, Text used) : KlBAListItemObject(name), used_(std::move(used)) {}

  KlBAListItemObList owned{ElementType{8}};

  // Asks the owned list before looking at its own reference. Whatever is not a check is treated as
  // a rename, so a descriptor with another mode must really be a rename descriptor, or the cast
  // below is invalid.
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override {
    ++asked;
    owned.handleElementUsage(descriptor);
    if (descriptor.mode == KlBAElementUsageDescriptor::Mode::check) {
      // An earlier hit, such as one from the owned list, must survive a comparison that fails
      // here.
      descriptor.hit = descriptor.hit || used_ == descriptor.name;
    } else if (used_ == descriptor.name) {
      used_ = static_cast<KlBAElementUsageRenameElementDescriptor&>(descriptor).newName;
    }
  }
  Text getRefElementName(ElementType, const ElementReferencingStruct&) const override {
    return used_;
  }

  int asked = 0;

 private:
  Text used_;
};

TEST(ElementUsage, NamesEveryOwnerUpToTheOutermost) {
  auto owner = std::make_unique<User>(u"level 1", u"filter");
  for (const TextView name : {u"level 2", u"level 3", u"level 4", u"level 5"}) {
    auto next = std::make_unique<User>(name, u"");
    // Each owner moves into the next one, so level 1 with the reference ends up innermost and
    // level 5 outermost.
    next->owned.AddTail(std::move(owner));
    owner = std::move(next);
  }
  KlBAListItemObList list(kSomeType);
  list.AddTail(std::move(owner));
  auto& last = static_cast<User&>(list.AddTail(std::make_unique<User>(u"last", u"")));

  KlBAElementUsageCheckAndBreakDescriptor check;
  check.name = u"filter";
  list.handleElementUsage(check);
  EXPECT_TRUE(check.hit);
  ASSERT_EQ(check.path.size(), 5u);
  // The path grows while the search returns from the hit, so it begins with the innermost owner.
  EXPECT_EQ(check.path.front().name, u"level 1");
  EXPECT_EQ(check.path.back().name, u"level 5");
  EXPECT_EQ(check.path.back().elementType, kSomeType);
  // The hit in the first element ends the walk before the second one is asked.
  EXPECT_EQ(last.asked, 0);
}

TEST(ElementUsage, RenamesAllReferences) {
  KlBAListItemObList list;
  for (const TextView name : {u"a", u"b"}) list.AddTail(std::make_unique<User>(name, u"old"));
  KlBAElementUsageRenameElementDescriptor rename;
  rename.name = u"old";
  rename.newName = u"new";
  list.handleElementUsage(rename);

  const KlBAListItemObList filters = listOf({u"old", u"new"});
  for (const auto& element : list) {
    // The name of the reference is looked up in the given list. A reference that still said old
    // would lead to index 0.
    EXPECT_EQ(element->getReferenceElement(ElementType{9}, filters), filters.getObjectByIndex(1));
  }
}

TEST(ResourceList, FindsDefaultsByTheirTag) {
  KlBAListItemObList marks;
  EXPECT_TRUE(KlBAObListReader::readFromResource(marks, 10111));
  const struct {
    TextView tag;
    TextView id;
  } cases[] = {{u"B", u"YC_NO_MARK"}, {u"F", u"YC_PRESSED_BUTTON"}, {u"N", u"YC_SURROUND"}};
  for (const auto& c : cases) {
    EXPECT_EQ(marks.getObjectByTaggedText(c.tag)->getIDString(), c.id);
  }
  // A tag that no entry carries gives null.
  EXPECT_EQ(marks.getObjectByTaggedText(u"L"), nullptr);

  KlBAListItemObList forNodes;
  KlBAObListReader::readFromResource(forNodes, 10111, u"N");
  EXPECT_EQ(forNodes.size(), 5u);
  EXPECT_FALSE(KlBAObListReader::readFromResource(forNodes, 10006));
}

TEST(NamedList, SelectsOneByName) {
  KlBAListItemObList list = listOf({u"a", u"b", u"c"});
  list.selectObjectByName(u"b");
  // Selecting an element directly leaves the others alone, unlike selectObjectByName, which keeps
  // one at most.
  list.getObjectByIndex(2)->setSelected(true);
  EXPECT_EQ(list.getSelectedNames(), u"b,c");
  list.getObjectByIndex(2)->setSelected(false);
  // The name is compared with its case. B fits nothing, but b loses its selection all the same.
  list.selectObjectByName(u"B");
  EXPECT_EQ(list.getFirstSelectedObject(), nullptr);
}

TEST(ResourceList, SkipsTheEntryBehindADummy) {
  KlBAListItemObList list;
  // Entries are numbered from 1, hence the index id - 1. Entry 3 is the dummy and takes entry 4
  // with it, and number 7 yields the end mark that stops the reading.
  KlBAObListReader::readFromResource(list, 1, {}, [](int id) -> TextView {
    constexpr TextView texts[] = {u"1", u"2", u"DUMMY--DUMMY--DUMMY", u"4", u"5", u"6"};
    return id <= 6 ? texts[id - 1] : u"ENDE--ENDE--ENDE";
  });
  EXPECT_TRUE(list.isEqual(listOf({u"1", u"2", u"5", u"6"}, kNoElementType)));
}

TEST(ResourceList, FillsKeywordsIntoMessages) {
  KlBAListItemObList layerWords;
  KlBAObListReader::readFromResource(layerWords, 14751);
  EXPECT_EQ(formatText(KlBATool::loadStringWithKeywordReplacements(14608, &layerWords), {u"Bar"}),
            u"A layer of the name \"Bar\" does already exist in the specification. Please choose "
            u"another name.");
  // Without a list of keywords the text stays as it is stored.
  EXPECT_EQ(KlBATool::loadStringWithKeywordReplacements(14608, nullptr), loadString(14608));
}

}  // namespace
}  // namespace app
