#pragma once

#include <functional>
#include <memory>

#include "app/planning/context.h"

namespace app::RyResourceScheduler {

// Changes, makes and deletes the records of a run. With the events of data records switched on, the
// application is asked about each and may refuse. A record that has gone meanwhile is skipped.
class RecordChanges {
 public:
  enum class Kind { operation, task, assignment };
  using Write = std::function<void(RyNode&)>;

  explicit RecordChanges(const Context& context);
  ~RecordChanges();

  void change(const Watched<RyNode>& record, Kind kind, const Write& write);
  // In the table of the pattern, with its values at first. Null when it is refused.
  Watched<RyNode> create(const RyNode& pattern, const Write& write);
  void remove(const Watched<RyNode>& record);

  // Tells the application of all that it has allowed.
  void tell();

 private:
  ChartView* viewToAsk() const;
  void giveID(RyNode& record) const;

  const Context& context_;
  std::array<std::vector<Watched<RyNode>>, 3> modified_;  // by their kind
  std::vector<Watched<RyNode>> created_;
  std::vector<std::unique_ptr<RyNode>> deleted_;  // copies
};

}  // namespace app::RyResourceScheduler
