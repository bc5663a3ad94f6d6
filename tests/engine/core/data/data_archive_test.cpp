/*
 * Checks that a record of data containers survives being stored and loaded, and that containers
 * notify their functors. The round trip goes through reloaded, which stores a holder with one
 * archiver class and loads it again from the same file, so the text and the binary form share one
 * set of expectations. The second test follows a container from its registrations to its end.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/archivers.h"
#include "engine/core/command_system.h"
#include "engine/core/data/data_record.h"
#include "engine/core/data/supplied_data.h"
#include "foundation/archive/archiver.h"
#include "scratch_folder.h"

namespace engine {
namespace {

struct RecordHolder : KlObject {
  KL_CLASS(30001)
  void fields(Fields& fields) override { record.fields(fields); }
  DataRecord record;
};

template <class Archiver>
Ref<RecordHolder> reloaded(KlSystem* system, RecordHolder& holder) {
  const ScratchFolder folder;
  const KlString file((folder / "record").string());
  ClassFactory classes = engineClasses();
  // The holder exists only in this test, so its class is added to those of the engine for the
  // loading side to create it.
  classes.add<RecordHolder>();
  Local<Archiver> archiver(system, classes);
  archiver.setFileStartSign("start\n");
  archiver.setFileEndSign("end\n");
  archiver.setVersionName("test");
  archiver.setVersionDate("08.09.2015\n");
  archiver.openStore(file);
  archiver.startStore(&holder);
  archiver.finishStore();
  archiver.openLoad(file);
  return archiver.template startLoad<RecordHolder>();
}

TEST(DataArchive, KeepsEveryKindOfEntryButNoSuppliedContainer) {
  const Ref<YcCmdSystem> system = make<YcCmdSystem>();
  const Ref<YcStoredDC> container = make<YcStoredDC>(system.get());
  container->setStringValue(0, u"a, b");
  // Too large for a signed number of 32 bits, which ends at 2147483647.
  container->setTimeValue(2, 4000000000);
  container->setLongValue(3, -5);
  container->setDoubleValue(4, 0.1);
  container->setInvalid(0);
  const Ref<RecordHolder> holder = make<RecordHolder>();
  holder->record.set(0, new YcSuSiDC(system.get()));
  holder->record.set(2, container.get());

  for (const auto& loaded : {reloaded<KlArchiver>(system.get(), *holder),
                             reloaded<KlBinaryArchiver>(system.get(), *holder)}) {
    ASSERT_EQ(loaded->record.size(), 3);
    // The supplied container is not stored but its place is: the record still has three places,
    // and the other container stays at 2.
    EXPECT_EQ(loaded->record.at(0), nullptr);
    const YcDataContainer& copy = *loaded->record.at(2);
    EXPECT_EQ(copy.getSubString(0), u"a, b");
    // Entry 1 was never set, and the gap must not shift the entries after it.
    EXPECT_EQ(copy.getEntryKind(1), EntryKind::none);
    EXPECT_EQ(copy.getTimeEntry(2), 4000000000);
    EXPECT_EQ(copy.getEntryKind(3), EntryKind::integer);
    EXPECT_EQ(copy.getDoubleValue(4), 0.1);
    EXPECT_EQ(copy.isInvalid(), 0);
  }
}

TEST(DataContainer, TellsFunctorsOfTheirEntriesAndOfItsEnd) {
  struct Listener : YcDCChangeFunctor {
    void entryChanged(YcDataContainer&, int index) override { heard += std::to_string(index); }
    void containerDeleted(YcDataContainer&) override { heard += '.'; }
    std::string heard;
  } staying, leaving;
  Ref<YcStoredDC> container = make<YcStoredDC>(nullptr);
  container->registerChangeFunctor(1, staying);
  container->registerChangeFunctor(1, staying);
  container->registerChangeFunctor(2, leaving);
  container->setAllEntries(u';', u"a;b;c");
  EXPECT_EQ(container->joinEntries(u'|').toUtf8(), "a|b|c");
  container->unregisterChangeFunctor(leaving);
  container = nullptr;
  // Registered twice, it hears of its entry once, and then of the container's end. The other one
  // had left before that end and so hears nothing of it.
  EXPECT_EQ(staying.heard, "1.");
  EXPECT_EQ(leaving.heard, "2");
}

}  // namespace
}  // namespace engine
