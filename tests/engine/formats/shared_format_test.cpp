/*
 * Checks how objects share one format although their texts need different numbers of lines. Each
 * user follows the shared format and is handed an instance that fits its record; users with equal
 * needs get the same one. A change of an entry or of the shared format may move users to other
 * instances, and either side may end first.
 */
#include <deque>

#include "engine/formats/format_fixture.h"
#include "engine/formats/format_user.h"

namespace engine {
namespace {

struct User : FormatUser {
  User(YcFormat* shared, DataRecord data) : format(shared), record(std::move(data)) {
    // Runs in the constructor body because the overrides below read format and record, which must
    // be initialised by then.
    followFormat();
  }
  void write(int entry, std::u16string_view text) const {
    static_cast<YcStoredDC*>(record.at(0))->setStringValue(entry, text);
  }
  int lines() const { return asText(format->getLeaf(u"a"))->getLineCount(); }

  YcFormat* currentFormat() const override { return format.get(); }
  const DataRecord* shownRecord() const override { return &record; }
  YcGraphObject* drawnObject() const override { return nullptr; }
  void takeInstance(YcFormat& instance) override {
    format = &instance;
    ++changes;
  }

  Ref<YcFormat> format;
  DataRecord record;
  int changes = 0;
};

// Three objects that need one, three and one lines.
class SharedFormat : public FormatFixture {
 protected:
  SharedFormat() {
    YcTextField& field = text(*shared, u"a");
    field.dataField = 0;
    field.fieldWidth = 3000;
    for (const auto entry : {u"one", u"1\n2\n3\n4", u"two"}) {
      users.emplace_back(shared.get(), recordOf({entry}));
    }
    field.setMaxLineCount(3);
    shared->requestRelayout();
  }

  Ref<YcFormat> shared = formatOf(u"$a");
  // A deque leaves its elements in place when it grows or shrinks at the end, so the addresses
  // given out by shownRecord stay valid.
  std::deque<User> users;
};

TEST_F(SharedFormat, ObjectsThatNeedTheSameLinesShareAnInstance) {
  EXPECT_EQ(users[0].format, users[2].format);
  EXPECT_EQ(users[1].format->getTotalHeight(), 3 * users[0].format->getTotalHeight());
  EXPECT_EQ(users[1].format->getSharedFormat(), shared.get());
  EXPECT_EQ(shared->collectInstanceFormats().size(), 2u);
  EXPECT_EQ(User(shared.get(), recordOf({u"three"})).format, users[0].format);
}

TEST_F(SharedFormat, AChangedEntryReachesItsObjectAlone) {
  // The field shows entry 0, so this write brings no change; the count of 2 below includes only
  // the next one.
  users[0].write(1, u"not\nshown");
  users[0].write(0, u"two\nlines");
  EXPECT_EQ(users[0].lines(), 2);
  EXPECT_EQ(users[0].changes, 2);
  EXPECT_EQ(users[2].changes, 1);

  // One line is enough now, so this user joins the third one's instance. The first user's two-line
  // instance is the other of the two left.
  users[1].write(0, u"short");
  EXPECT_EQ(users[1].format, users[2].format);
  EXPECT_EQ(shared->collectInstanceFormats().size(), 2u);
}

TEST_F(SharedFormat, AChangeOfTheFormatReachesAllInstances) {
  shared->setMargins({.top = 50});
  for (const User& user : users) EXPECT_EQ(user.format->getTopMargin(), 50);
  EXPECT_EQ(users[1].lines(), 3);

  shared->setLayoutDef(u"$a");
  users[1].write(0, u"unwatched");
  for (const User& user : users) EXPECT_EQ(user.format, shared);
}

TEST_F(SharedFormat, FormatAndUsersMayEndInAnyOrder) {
  const DataRecord outlivesItsUser = users.back().record;
  users.pop_back();
  static_cast<YcStoredDC*>(outlivesItsUser.at(0))->setStringValue(0, u"a\nb");
  shared->requestRelayout();

  // The users' references keep their instances alive. With the shared format gone, a two-line text
  // no longer brings a new instance, and an instance counts as its own shared format.
  shared = nullptr;
  users[0].write(0, u"a\nb");
  users[1].followFormat();
  EXPECT_EQ(users[0].lines(), 1);
  EXPECT_EQ(users[1].format->getSharedFormat(), users[1].format.get());
}

}  // namespace
}  // namespace engine
