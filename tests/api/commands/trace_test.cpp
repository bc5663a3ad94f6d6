/*
 * Runs calls of the C interface with a trace open and compares the text left in a scratch folder.
 * A trace starts with a fixed head, and after it comes a line for each call with its arguments and
 * its result or error code. By default clients share one trace, so several tests add clients, end
 * them or close the trace, and then look for calls by the client's id.
 */
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <sstream>
#include <thread>

#include "api/commands/version.h"
#include "api/typed/clients.h"
#include "api/typed/rows.h"
#include "scratch_folder.h"
#include "support/client.h"
#include "vocabulary/calendar.h"
#include "vocabulary/chart.h"
#include "vocabulary/client.h"
#include "vocabulary/project.h"
#include "vocabulary/system.h"

namespace support {
namespace {

// A file that starts with exactly this text counts as an earlier trace and may be written over.
const std::string kTraceHead =
    std::string("Mirovant-CTR-File\nVersion 5.5 1.3306            ") + api::version::date + '\n';

struct Trace : testing::Test {
  int open(const Client& by, const char* name, int format = 1) {
    return ycSetSystemAttr(by, SystemAttr::openTrace, format, (folder / name).u16string().c_str());
  }
  // Throws std::out_of_range when the file is shorter than the head, as substr does past the end
  // of a string.
  std::string lines(const char* name) { return folder.read(name).substr(kTraceHead.size()); }

  ScratchFolder folder;
  Client client;
};

TEST_F(Trace, WritesEachCallAsItWasMade) {
  const auto time = client.create<ProjectAttr>().create<TimeAttr>(TimeKind::moment);
  const std::string handle = std::to_string(time);
  check(open(client, "calls"));
  EXPECT_EQ(folder.read("calls"), kTraceHead);

  ycSetClientAttr(client, client, 12, 3, u"ab");
  ycSetClientAttr(client, client, 14, 3, nullptr);
  time.get(TimeAttr::kind);
  // Of these 300 characters the trace keeps 154.
  ycSetSystemAttr(client, SystemAttr::recordsOldValues, 1, std::u16string(300, u'x').c_str());
  time.remove();
  // The objects were created before the trace was opened, so those calls are missing, as is the
  // one that opened it.
  EXPECT_EQ(lines("calls"),
            "ycSetClientAttr(1,1,12,3,\"ab\");  /* Returned: 0 - */\n"
            "ycSetClientAttr(1,1,14,3,NULL);  /* ERROR: 5 - */\n"
            "ycGetTimeAttr(1," +
                handle +
                ",14,2,\"\",0.000000);  /* Returned: 0 - */\n"
                "ycSetSystemAttr(1,16,1,\"" +
                std::string(154, 'x') +
                "\");  /* Returned: 0 - */\n"
                "ycDeleteTime(1,2," +
                handle + ");  /* Returned: 0 - */\n");
}

TEST_F(Trace, RefusesWhatItCannotOpen) {
  EXPECT_EQ(ycSetSystemAttr(client, SystemAttr::openTrace, 1, u""), Result::emptyText);
  EXPECT_EQ(open(client, "binary", 2), Result::notSupported);
  EXPECT_EQ(open(client, "no/folder"), Result::cannotOpenFile);
  EXPECT_EQ(ycSetSystemAttr(client, SystemAttr::traceLocked, 2), Result::outOfRange);
  check(ycSetSystemAttr(client, SystemAttr::traceLocked, 1));
  // With the trace locked, opening reports success but makes no file. The empty folder shows that
  // the refused calls above left none either.
  EXPECT_EQ(open(client, "locked"), Result::ok);
  EXPECT_TRUE(folder.names().empty());
}

TEST_F(Trace, GoesOverAnEarlierOneButOverNoOtherFile) {
  for (const std::string& earlier : {std::string(), kTraceHead, kTraceHead + "calls"}) {
    folder.write("file", earlier);
    EXPECT_EQ(open(client, "file"), Result::ok) << earlier;
    EXPECT_EQ(folder.read("file"), kTraceHead);
    check(ycSetSystemAttr(client, SystemAttr::closeTrace, 0));
  }
  folder.write("file", "1;Survey");
  EXPECT_EQ(open(client, "file"), Result::cannotOpenFile);
  EXPECT_EQ(folder.read("file"), "1;Survey");
}

TEST_F(Trace, ThatIsSharedOutlivesItsClientAndIsClosedByAnother) {
  // The temporary client ends with this statement, which leaves the trace without the client that
  // opened it.
  check(open(Client(), "shared"));
  ycPrintView(client, 5, 6);
  check(ycSetSystemAttr(client, SystemAttr::closeTrace, 0));
  ycPrintView(client, 7, 8);
  EXPECT_NE(lines("shared").find("ycPrintView(1,5,6)"), std::string::npos);
  EXPECT_EQ(lines("shared").find("ycPrintView(1,7,8)"), std::string::npos);
}

TEST_F(Trace, ThatIsSharedIsNotTakenFromItsClient) {
  const Client other;
  check(open(client, "shared"));
  // Reports success although the trace stays with the first client: no second file appears, and
  // closing from here doesn't stop the calls that follow from being written.
  check(open(other, "second"));
  check(ycSetSystemAttr(other, SystemAttr::closeTrace, 0));
  ycPrintView(other, 5, 6);
  EXPECT_NE(lines("shared").find("ycPrintView(2,5,6)"), std::string::npos);
  EXPECT_EQ(folder.names().size(), 1u);
}

TEST_F(Trace, OfOneClientHasOnlyItsCallsAndEndsWithIt) {
  check(ycSetSystemAttr(client, SystemAttr::tracePerClient, 1));
  check(open(client, "first"));
  // This client ends at once. If its trace stayed open under its id, the call of the next client
  // would turn up in it.
  check(open(Client(), "second"));
  ycPrintView(Client(), 5, 6);  // has the id of the deleted one
  ycPrintView(client, 7, 8);
  EXPECT_EQ(lines("first"), "ycPrintView(1,7,8);  /* Returned: 0 - */\n");
  EXPECT_EQ(lines("second").find("ycPrintView"), std::string::npos);
}

// Two threads write at once. A call that another one cuts in two is there once more, whole.
TEST_F(Trace, OfSomeClientsHasTheirCallsAlone) {
  const Client second, other;
  const std::u16string name = (folder / "some").u16string();
  check(api::openOwnTrace(client, name));
  ycPrintView(client, 1, 1);
  check(api::openOwnTrace(second, name));  // doesn't empty it

  constexpr int kCalls = 300;
  const auto callFrom = [](const Client& caller) {
    for (int i = 0; i < kCalls; ++i) ycPrintView(caller, 5, 6);
  };
  // std::thread copies its arguments; with std::cref it calls through this client instead of a
  // copy.
  std::thread thread(callFrom, std::cref(second));
  callFrom(client);
  thread.join();
  ycPrintView(other, 7, 7);

  std::istringstream trace(lines("some"));
  std::map<std::string, int> whole;
  for (std::string line; std::getline(trace, line);) {
    // The first piece of a call that was cut in two lacks the closing mark and isn't counted. A
    // whole line counts under its text up to the closing bracket, such as "ycPrintView(2,5,6".
    if (line.ends_with("*/")) ++whole[line.substr(0, line.find(')'))];
  }
  const std::map<std::string, int> expected{
      {"ycPrintView(1,1,1", 1}, {"ycPrintView(1,5,6", kCalls}, {"ycPrintView(2,5,6", kCalls}};
  EXPECT_EQ(whole, expected);
}

TEST_F(Trace, ShowsWhatACallInCppStandsForUpToTheOneThatFails) {
  const auto chart = client.create<ProjectAttr>().create<ChartAttr>(ChartKind::bar);
  int inserted = 0;
  check(api::insertRows(client, chart, 1, 1, &inserted));
  constexpr int kNoHighlight = 5;
  check(open(client, "rows"));
  // The 0 passes and the second value fails, so the trace has to end with a second ycSetBandAttr
  // that carries the code returned here.
  const int result = api::setRowLines(client, chart, 1, 1, {0, kNoHighlight});
  EXPECT_NE(result, Result::ok);

  std::vector<std::string> functions;
  std::istringstream trace(lines("rows"));
  for (std::string line; std::getline(trace, line);) {
    // Keeps the name and the result, so that the handles among the arguments don't matter.
    functions.push_back(line.substr(0, line.find('(')) + line.substr(line.find("/*")));
  }
  const std::string ok = "/* Returned: 0 - */";
  const std::vector<std::string> expected{
      "ycCreatePosition" + ok,        "ycSetPosition" + ok,
      "ycGetNextRasterPosition" + ok, "ycSetPositionAttr" + ok,
      "ycSetBandAttr" + ok,           "ycSetBandAttr/* ERROR: " + std::to_string(result) + " - */"};
  EXPECT_EQ(functions, expected);
}

TEST_F(Trace, CanGoToTheDebugOutput) {
  check(ycSetSystemAttr(client, SystemAttr::traceToDebugOutput, 1));
  testing::internal::CaptureStderr();
  ycSetDictAttr(client, 7, 1, 0, nullptr);
  // Here the line begins with the arguments, without the function's name.
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "(1,7,1,0,NULL);  /* ERROR: 2 - */\n");
  check(ycSetSystemAttr(client, SystemAttr::traceToDebugOutput, 0));
}

}  // namespace
}  // namespace support
