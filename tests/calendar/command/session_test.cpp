/*
 * Checks the frame around the commands: the life of clients and of the system behind them, the
 * result codes for bad input, and calls from several threads. The first test handles its clients
 * by hand, because it looks at the time before the first and after the last. The others use a
 * Session, and the table of errors calls gsExecuteCommand directly, so that it can leave out
 * single parameters.
 */
#include "calendar/command/session.h"

#include <thread>
#include <vector>

#include "calendar/command/gs_system.h"

namespace calendar {
namespace {

TEST(SchedulingClients, ComeAndGoWithTheSystem) {
  std::int32_t handle = 0;
  // No client exists yet, so there is no system, which gives 1. A handle that is no client while
  // the system runs gives 10.
  EXPECT_EQ(gsCreateProject(10000, 0, 0, &handle), 1);
  std::int32_t first = 0;
  std::int32_t second = 0;
  ASSERT_EQ(gsCreateClient(&first), 0);
  ASSERT_EQ(gsCreateClientEx(&second, 1), 0);
  EXPECT_GE(first, 10000);
  // One client may delete another. The first goes on working and thereby keeps the system.
  EXPECT_EQ(gsDeleteClient(first, second), 0);
  EXPECT_EQ(gsCreateProject(second, 0, 0, &handle), 10);
  EXPECT_EQ(gsCreateProject(first, 0, 0, &handle), 0);
  // The last client takes the system with it, so the same command now fails with 1 again.
  EXPECT_EQ(gsDeleteClient(first, first), 0);
  EXPECT_EQ(gsDeleteProject(first, handle), 1);
  EXPECT_EQ(GsSystem::getSystem(), nullptr);

  // The project has outlived its client; the next one can use it.
  ASSERT_EQ(gsCreateClient(&first), 0);
  std::int32_t node = 0;
  EXPECT_EQ(gsCreateNode(first, handle, 0, &node), 0);
  EXPECT_EQ(gsDeleteProject(first, handle), 0);
  // The node was deleted together with its project.
  EXPECT_EQ(gsDeleteNode(first, node), 3);
  EXPECT_EQ(gsDeleteClient(first, first), 0);
}

TEST(SchedulingCommands, TellWhatIsWrong) {
  const Session session;
  const std::int32_t client = session.client;
  const std::int32_t project = session.project;
  const std::int32_t node = session.makeNode(1);
  const std::int32_t link = session.make(gsCreateLink, 3);
  std::int32_t result = 0;
  const struct {
    const char* what;
    std::int32_t code;
    // A row names just the parameters it needs; the rest keep their defaults, and that is how
    // missing objects and buffers are tried.
    GsCommandParams params;
    int result;
  } cases[] = {
      {"no command", 0, {.client = client}, 2},
      {"a gap", 23, {.client = client}, 2},
      {"behind the last", 45, {.client = client}, 2},
      {"no client", 3, {.client = 0}, 10},
      {"a node as client", 3, {.client = node}, 10},
      {"no object", 10, {.client = client}, 3},
      {"a node for a link", 14, {.client = client, .object = node}, 4},
      {"a link for a node", 8, {.client = client, .object = link, .attribute = 5}, 4},
      {"a project for a client", 35, {.client = client, .object = project, .attribute = 300}, 4},
      {"a node for a time", 30, {.client = client, .object = node, .attribute = 1}, 0},
      {"a node for a calendar", 42, {.client = client, .object = node, .attribute = 6}, 4},
      {"a project in nothing", 7, {.client = client, .newHandle = &result}, 2},
      {"a node in a node", 7, {.client = client, .object = node, .newHandle = &result}, 2},
      {"a profile of no kind",
       22,
       {.client = client, .object = project, .kind = 2, .newHandle = &result},
       7},
      {"a new node without a place for it", 7, {.client = client, .object = project}, 9},
      {"no scheduler", 16, {.client = client, .object = node, .value = project}, 2},
      {"no such attribute", 8, {.client = client, .object = node, .attribute = 99}, 5},
      {"a result to be set", 8, {.client = client, .object = node, .attribute = 6}, 5},
      {"another user value", 43, {.client = client, .object = node, .attribute = 301}, 5},
      {"a text without a buffer",
       9,
       {.client = client, .object = node, .attribute = 6, .result = &result},
       9},
  };
  for (const auto& c : cases) {
    GsCommandParams params = c.params;
    // The code is a plain number in the table, so that 0, 23 and 45, which are no commands, can be
    // passed too.
    EXPECT_EQ(gsExecuteCommand(GsCommand{c.code}, params), c.result) << c.what;
  }
  // One character too few: the version text has 26, and the closing zero needs another place.
  char16_t buffer[26];
  EXPECT_EQ(gsGetClientAttr(client, client, 2, nullptr, 26, buffer), 7);
}

// Each thread has a client with a date format of its own.
TEST(SchedulingCommands, OfManyThreadsRunOneAtATime) {
  std::vector<std::thread> threads;
  for (const char16_t* format : {u"DD.MM.YYYY", u"YY/MM/DD", u"MM-DD-YY"}) {
    // The format is captured by value, since the loop variable changes while the thread runs.
    threads.emplace_back([format] {
      const Session session;
      EXPECT_EQ(gsSetClientAttr(session.client, session.client, 3, 0, format), 0);
      const std::int32_t node = session.makeNode(1);
      // The first letter selects the expected text. Day 24 cannot be a month, so a mix-up with
      // another client's order of day and month shows.
      const std::string date = format[0] == u'D'   ? "24.12.2013"
                               : format[0] == u'Y' ? "13/12/24"
                                                   : "12-24-13";
      const foundation::KlString text{date};
      for (int i = 0; i < 200; ++i) {
        // ASSERT leaves only this lambda, so a failure ends one thread while the others go on.
        ASSERT_EQ(gsSetNodeAttr(session.client, node, 12, 0, text.getText()), 0);
        ASSERT_EQ(session.text(gsGetNodeAttr, node, 12), date);
      }
    });
  }
  // A thread that is destroyed without being joined would end the whole program.
  for (std::thread& thread : threads) thread.join();
}

}  // namespace
}  // namespace calendar
