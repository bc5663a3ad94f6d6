#include "workshop.h"

#include <algorithm>
#include <sstream>

using namespace planning;

namespace {

thread_local Workshop* current = nullptr;

int32_t receive(int32_t code, int32_t* const* rows) {
  if (!current->keepsMessages) return 0;
  for (int row = 1; rows[row][1] != 0; ++row) {
    Workshop::Message message{code, {}};
    std::copy_n(rows[row], message.words.size(), message.words.begin());
    current->received.push_back(message);
    if (current->onMessage) current->onMessage(*current, message);
    if (code != Report::taskBookings) break;
  }
  return 0;
}

}  // namespace

Workshop::Workshop(const Sizes& sizes)
    : sizes(sizes),
      tasks(sizes.tasks + 1, 83),
      operations(sizes.operations + 1, 50),
      resources(sizes.resources + 1, 17),
      calendars(sizes.periods + 1, sizes.resources + 1),
      results(sizes.operations + 1, 50),
      requirements(sizes.operations + 1, 2 * sizes.materials + 1),
      stocks(sizes.periods + 1, sizes.materials + 1),
      links(sizes.links + 1, 30),
      stockInfos(sizes.materials + 1, 27) {
  const auto set = [this](double value, std::initializer_list<int> indices) {
    for (const int index : indices) params[static_cast<std::size_t>(index)] = value;
  };
  set(sizes.tasks + 1, {Param::taskRows});
  set(sizes.tasks, {Param::lastTask});
  set(sizes.operations + 1, {Param::operationRows, Param::requirementRows});
  set(sizes.resources + 1, {Param::resourceRows, Param::resourceColumns});
  set(sizes.periods + 1, {Param::periods, Param::stockPeriods});
  set(sizes.materials + 1, {Param::materialColumns});
  set(2 * sizes.materials + 1, {Param::requirementColumns});
  set(sizes.links + 1, {Param::linkRows});
  set(1, {Param::retry, Param::frozenStock, Param::interruptions, Param::leaveOutLinked,
          Param::overlaps, Param::reportMaterials, Param::reports, Param::progressInterval});
  set(5, {Param::warnings});
  set(100, {Param::periodCapacity});

  for (int task = 1; task <= sizes.tasks; ++task) {
    tasks[task][TaskColumn::key] = task;
    tasks[task][TaskColumn::quantity] = 1;
    tasks[task][TaskColumn::earliest] = 1;
    tasks[task][TaskColumn::latest] = sizes.periods;
    tasks[task][TaskColumn::direction] = 1;
  }
  for (int resource = 1; resource <= sizes.resources; ++resource) {
    resources[resource][ResourceColumn::kind] = ResourceKind::limited;
    resources[resource][ResourceColumn::column] = resource;
    for (int period = 1; period <= sizes.periods; ++period) calendars[period][resource] = 100;
  }
}

int32_t* Workshop::add(int task, int resource, int load) {
  int32_t* const operation = operations[++operationCount_];
  operation[OperationColumn::task] = task;
  operation[OperationColumn::key] = operationCount_;
  operation[OperationColumn::resource] = resource;
  operation[OperationColumn::itemLoad] = load;
  operation[OperationColumn::strategy] = Strategy::ofTheRun;
  return operation;
}

void Workshop::link(int predecessor, int successor, int type, int lag) {
  int32_t* const link = links[++linkCount_];
  link[LinkColumn::predecessor] = predecessor;
  link[LinkColumn::successor] = successor;
  link[LinkColumn::type] = type;
  link[LinkColumn::lag] = lag;
}

void Workshop::plan() {
  received.clear();
  current = this;
  fromEngine<decltype(CALLOMC)>("CALLOMC")(
      params.data(), nullptr, controlBlock.data(), tasks.rows(), operations.rows(),
      resources.rows(), calendars.rows(), results.rows(), requirements.rows(), nullptr,
      stocks.rows(), links.rows(), 0, stockInfos.rows(), coverage.rows(), receive);
}

std::string Workshop::bookings(int task) const {
  std::ostringstream text;
  int column = 0;
  for (const Message& message : received) {
    const auto& words = message.words;
    const bool isBooking = message.code == Report::booking || message.code == Report::taskBookings;
    if (!isBooking || words[1] != task) continue;
    if (words[2] != column) text << (column == 0 ? "" : "; ") << 'r' << words[2] << ":";
    column = words[2];
    text << " p" << words[3] << ' ' << words[5] / 10000.0;
  }
  return text.str();
}

std::string Workshop::free(int resource) {
  std::ostringstream text;
  for (int period = 1; period <= sizes.periods; ++period) {
    text << (period == 1 ? "" : " ") << calendars[period][resource];
  }
  return text.str();
}

std::vector<Workshop::Message> Workshop::messages(int code) const {
  std::vector<Message> found;
  std::ranges::copy_if(received, std::back_inserter(found),
                       [code](const Message& message) { return message.code == code; });
  return found;
}
