// How loading, saving and changing records grows with their number.

#include <fstream>
#include <memory>

#include "app/base/texts/path_text.h"
#include "bench/growth.h"
#include "support/app/data_fixture.h"

namespace {

using namespace app;
using support::DataFixture;
using Document = std::shared_ptr<DataFixture>;

constexpr int kRecords = 35000;
constexpr int kRuns = 3;
constexpr int kChanges = 1000;

const Text kTasks =
    u"1;ID;0;I9\n1;Name;1;A9\n1;Start;2;O4:YYYY-MM-DD hh:mm:ss\n1;Cost;3;P9\n201;Tasks\n401;0\n";
// Built from kTasks, which therefore has to be defined above it.
const Text kPairs = kTasks + u"2;From;0;I9\n2;To;1;I9\n102;PAIR;0;1\n";

std::string taskLine(int id, const std::string& name = "Task") {
  return std::to_string(id) + ";" + name + ";2027-03-01 08:00:00;1.5\n";
}

// For n = 3: the tasks 1 to 3, a line of asterisks that ends their table, then the links 1;2 and
// 2;3. The links come last because they name the tasks.
std::string chainFile(int n) {
  std::string file;
  for (int id = 1; id <= n; ++id) file += taskLine(id);
  file += "****\n";
  for (int id = 1; id < n; ++id) file += std::to_string(id) + ";" + std::to_string(id + 1) + "\n";
  return file;
}

auto loading(Document data, const std::string& file) {
  // The stream is a temporary and closes at the end of this statement, so the file is complete
  // before the work loads it.
  std::ofstream(toPath(data->dataFile())) << file;
  return [data] { data->project().loadData(data->dataFile()); };
}

auto loadFile(int n) { return loading(std::make_shared<DataFixture>(kPairs), chainFile(n)); }

auto saveFile(int n) {
  const auto data = std::make_shared<DataFixture>(kPairs);
  data->loadFile(chainFile(n));
  return [data] { data->project().OnSaveDocument(data->dataFile()); };
}

// Deletes in the order of insertion, so the node that goes is the oldest one left. The work
// removes all it added, and a further run starts without nodes again.
auto insertAndDelete(int n) {
  return [n, data = std::make_shared<DataFixture>(kPairs)] {
    for (int id = 1; id <= n; ++id)
      data->addNode(FieldValues{id, u"Task", support::planDay(1), 1.5});
    data->endLoading();
    for (int id = 1; id <= n; ++id) data->deleteNode(toText(id));
  };
}

auto fallingCodes(int n) {
  const auto data = std::make_shared<DataFixture>(
      kTasks, u"[Grouping]\nGroupingOn=YES\nArrangement=2\n[Hierarchy_1]\nBarHierarchyBy=YES:1");
  std::string file = taskLine(0, "1");
  // For n = 3 the children come as 1.3, 1.2, 1.1 under the parent 1: each belongs before all the
  // children loaded so far.
  for (int id = n; id > 0; --id) file += taskLine(id, "1." + std::to_string(id));
  return loading(data, file);
}

auto oneListsAll(int n) {
  std::string file, list;
  for (int id = 1; id <= n; ++id) {
    file += taskLine(id, "");
    list += std::to_string(id) + ";";
  }
  const Text links = u"2;No;0;I9\n2;From;1;I9\n2;To;2;I9\n102;SUCCESSOR_LIST;-1;1";
  // Task 0 comes last, when all the tasks it lists exist. Its name field holds the whole list,
  // such as "1;2;3;", and needs the quotes because the semicolons inside would otherwise separate
  // fields.
  return loading(std::make_shared<DataFixture>(kTasks + links),
                 file + taskLine(0, '"' + list + '"'));
}

// Ten tasks name each machine.
auto changeRelated(int n) {
  const auto data = std::make_shared<DataFixture>(
      u"1;ID;0;I9\n1;Machine;1;I9;0101;Machines:ID\n3;ID;0;I9\n3;Name;1;A9\n203;Machines\n401;"
      u"0\n403;0",
      u"ExtendedDataTables=YES");
  // Tasks 20 to 29 name machine 2. n should be a multiple of ten: with 35, tasks 30 to 34 would
  // name machine 3, which the next loop does not add.
  for (int id = 0; id < n; ++id) data->add(0, FieldValues{id, id / 10});
  for (int id = 0; id < n / 10; ++id) data->add(2, FieldValues{id, u"Lathe"});
  data->endLoading();
  data->update(2, FieldValues{0, u"Press"});  // the first change builds an index
  return [n, data] {
    for (int change = 0; change < kChanges; ++change) {
      // With 35,000 tasks there are 3,500 machines, so the 1,000 changes reach a different one
      // each time, and each concerns ten tasks. n must be at least 10, or the remainder would be
      // taken by zero.
      data->update(2, FieldValues{change % (n / 10), toText(change)});
    }
  };
}

}  // namespace

int main() {
  bench::growth("load a file with as many links", kRecords, loadFile, kRuns);
  bench::growth("save it", kRecords, saveFile, kRuns);
  bench::growth("insert one by one, delete from the front", kRecords, insertAndDelete, kRuns);
  bench::growth("one parent, codes in falling order", kRecords, fallingCodes, kRuns);
  bench::growth("one node lists all others", kRecords, oneListsAll, kRuns);
  // The changes stay at 1,000 whatever the number of records, so their count is passed as the
  // number of operations.
  bench::growth("1,000 changes of related records", kRecords, changeRelated, kRuns, kChanges);
}
