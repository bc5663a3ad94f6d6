#include "api/commands/command.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <stdexcept>
#include <thread>

#include "support/client.h"
#include "vocabulary/calendar.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/project.h"
#include "vocabulary/system.h"

namespace support {
namespace {

// The error handler of a client for the length of a test.
struct Handler {
  explicit Handler(const Client& client) {
    current = this;
    check(ycSetClientPtrAttr(client, client, ClientAttr::errorHandler,
                             reinterpret_cast<int64_t>(&handle)));
  }
  static int32_t handle(int32_t code, char16_t* text) {
    current->seen.emplace_back(code, text);
    return current->verdict(code);
  }

  static inline Handler* current = nullptr;
  std::vector<std::pair<int, std::u16string>> seen;
  std::function<int(int)> verdict = [](int code) { return code; };
};

int failWith(const Client& client, int code) {
  return api::command("test", client, {}, [&](api::YcClient&) { return code; });
}

TEST(Command, NeedsALiveClient) {
  EXPECT_EQ(ycClearCltn(1, 0), Result::noSystem);
  const Client client;
  const Handler handler(client);
  const YcClientId deleted = Client();
  for (const YcClientId id : {0, -1, deleted, 70000}) {
    EXPECT_EQ(ycClearCltn(id, 0), Result::unknownClient) << id;
  }
  EXPECT_TRUE(handler.seen.empty());
}

TEST(Command, LetsTheErrorHandlerJudge) {
  const Client client;
  Handler handler(client);
  Handle time = 7;
  EXPECT_EQ(ycCreateTime(client, client.create<ProjectAttr>(), 4, &time), Result::wrongTimeKind);
  EXPECT_EQ(time, 0);
  ASSERT_EQ(handler.seen.size(), 1u);
  EXPECT_EQ(handler.seen[0].second, u"Class 109:  (Client #1)");

  handler.verdict = [](int) { return Result::ok; };
  EXPECT_EQ(failWith(client, Result::idTaken), Result::ok);
  EXPECT_EQ(failWith(client, Result::cancelled), Result::cancelled);
  EXPECT_EQ(api::query({"test", Result::idTaken}, client, {},
                       [](api::YcClient&) { engine::refuse(Result::idTaken); }),
            Result::idTaken);

  client.set(ClientAttr::reportsAllErrors, false);
  EXPECT_EQ(failWith(client, Result::idTaken), Result::idTaken);
  EXPECT_EQ(api::query("test", client, {}, [](api::YcClient&) { throw std::bad_alloc(); }),
            Result::ok);
  EXPECT_EQ(handler.seen.back().first, Result::outOfMemory);
}

TEST(Command, KeepsTheClientBusyThroughNestedCallsAndNoLonger) {
  const Client client;
  Handler handler(client);
  handler.verdict = [&](int code) -> int {
    if (code != Result::idTaken) return code;
    EXPECT_EQ(failWith(client, Result::outOfRange), Result::outOfRange);
    EXPECT_EQ(ycValidateMode(client, 1), Result::ok);  // does nothing now
    throw 42;
  };
  EXPECT_THROW(failWith(client, Result::idTaken), int);
  EXPECT_EQ(ycValidateMode(client, 1), Result::unknownAttribute);
  EXPECT_EQ(ycValidateMode(client, 1059), Result::ok);
}

TEST(Command, TellsAHandlerThatThrowsOnlyOnce) {
  const Client client;
  Handler handler(client);
  handler.verdict = [](int) -> int { throw std::runtime_error("no"); };
  EXPECT_THROW(failWith(client, Result::idTaken), std::runtime_error);
  EXPECT_EQ(handler.seen.size(), 1u);
}

TEST(Command, SurvivesAHandlerThatDeletesTheClient) {
  const Client client;
  Handler handler(client);
  handler.verdict = [&](int code) { return client.remove(), code; };
  EXPECT_EQ(failWith(client, Result::idTaken), Result::idTaken);
  EXPECT_EQ(failWith(client, Result::idTaken), Result::noSystem);
}

TEST(Command, CountsOnlyChanges) {
  const Client client;
  const auto count = [&] { return foundation::KlBaseSystem::of(&client.system()).commandCount; };
  const auto project = client.create<ProjectAttr>();
  project.create<TimeAttr>(TimeKind::moment).set(TimeAttr::seconds, 5).get(TimeAttr::kind);
  EXPECT_EQ(count(), 0);
  project.set(ProjectAttr::name, u"plan");
  EXPECT_EQ(count(), 1);
}

TEST(Clients, TakeTheLowestFreeId) {
  const Client first, second, third;
  EXPECT_EQ(third.handle, 3);
  EXPECT_EQ(ycDeleteClient(first, second), Result::ok);
  EXPECT_EQ(ycDeleteClient(first, second), Result::unknownClient);
  int32_t count = 0;
  check(ycGetSystemAttr(first, SystemAttr::clientCount, &count));
  EXPECT_EQ(count, 2);
  EXPECT_EQ(Client().handle, 2);
}

TEST(Clients, ComeAndGoOnManyThreads) {
  std::array<std::atomic<int>, 16> users{};
  std::vector<std::jthread> threads;
  for (int i = 0; i < 8; ++i) {
    threads.emplace_back([&] {
      for (int round = 0; round < 40; ++round) {
        const Client client;
        EXPECT_EQ(++users.at(client.handle), 1);
        EXPECT_EQ(client.create<CollectionAttr>(CollectionKind::set).get(CollectionAttr::size), 0);
        --users[client.handle];
      }
    });
  }
  threads.clear();
  EXPECT_EQ(ycClearCltn(1, 0), Result::noSystem);
}

TEST(Objects, AreFoundOnlyByTheirClientAndAsTheirKind) {
  const Client client, other;
  const auto collection = client.create<CollectionAttr>(CollectionKind::set);
  EXPECT_EQ(ycClearCltn(other, collection), Result::wrongObject);
  EXPECT_EQ(ycDeleteCltn(other, collection), Result::unknownHandle);
  EXPECT_EQ(ycDeleteDict(client, collection), Result::wrongObject);
  EXPECT_EQ(collection.as<DictionaryAttr>().tryGet(DictionaryAttr::size), Result::wrongObject);
  Handle made = 0;
  EXPECT_EQ(ycCreateCltn(client, collection, 1, &made), Result::wrongObject);  // it owns nothing

  EXPECT_EQ(collection.remove(), Result::ok);
  EXPECT_EQ(collection.remove(), Result::unknownHandle);
  EXPECT_EQ(client.create<DictionaryAttr>(DictionaryKind::byText).handle, collection.handle);
}

TEST(Objects, OfAnotherClientsTablesOutliveTheClientThatMadeThem) {
  const Client owner;
  Handle project = 0;
  {
    const Client maker;
    check(ycCreateProject(maker, owner, 0, &project));
    maker.object<ProjectAttr>(project).create<DataContainerAttr>(
        DataContainerKind::suppliedByRecord);
  }
  EXPECT_EQ(owner.remove(), Result::ok);
}

TEST(Texts, MustFitTheBuffer) {
  const Client client;
  const Handler handler(client);
  char16_t buffer[47] = u"old";
  int32_t value = -7;
  EXPECT_EQ(ycGetSystemAttr(client, 10, &value, 46, buffer), Result::bufferTooSmall);
  EXPECT_NE(handler.seen.at(0).second.find(u"bufferSize of 47 needed!"), std::u16string::npos);
  EXPECT_EQ(std::u16string(buffer), u"old");
  EXPECT_EQ(ycGetSystemAttr(client, 10, &value, 47, buffer), Result::ok);
  EXPECT_EQ(std::u16string(buffer), u"Mirovant Version 5.5 08.09.2015 Build: 3306.0\n");
  EXPECT_EQ(value, -7);

  const auto project = client.create<ProjectAttr>();
  EXPECT_EQ(ycGetProjectAttr(client, project, ProjectAttr::name, nullptr), Result::ok);
  EXPECT_EQ(ycGetProjectAttr(client, project, ProjectAttr::name, nullptr, 47, buffer), Result::ok);
  EXPECT_EQ(buffer[0], 0);
}

}  // namespace
}  // namespace support
