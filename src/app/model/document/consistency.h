#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class RyBarChart;
class RyFilter;
class RyNode;

// Checks a changed record against the conditions of section "Consistency" and of the chart's
// layers, and says which date has to follow when the order of two is broken.
class RyConsistencyHandler {
 public:
  struct Correction {
    int field;
    int offset;  // in the project's time unit
    bool operator==(const Correction&) const = default;
  };

  explicit RyConsistencyHandler(RyBarChart& chart);
  ~RyConsistencyHandler();

  // True when there is an order of dates to keep.
  bool readSettings(KlBAIniFile& ini);

  // Whether what is wrong is shown to the user; checkRecord switches that off again.
  void setShowMessages(bool show) { showMessages_ = show; }

  bool checkValidity(const GfDCUser& record);
  bool checkLayerOrders(const GfDCUser& record);
  // None when all orders hold, and when both dates of a broken one have changed, or neither. A
  // layer with only one of its dates names its first date field, with the offset 0.
  std::optional<Correction> getDateOrderCorrection(const GfDCUser& record, const GfDCUser& before);
  // Valid, in need of no correction, and with all changed dates in order.
  bool checkRecord(const GfDCUser& before, const GfDCUser& record);
  // The first rule that the changed record breaks. A program gets it as it stands, and the ID of
  // the record; a visitor, who doesn't know these, gets names.
  Text explainBrokenRule(const RyNode& record, const GfDCUser& changed);

  // Reads "DD.MM.YYYY;hh:mm:ss;" as seconds.
  std::optional<uint32_t> parseDate(TextView text) const;

 private:
  const RyFilter& compiled(const Text& condition);
  const RyFilter* findBrokenRule(const GfDCUser& record);
  std::vector<const RyFilter*> dateOrders();
  Text forTableOfNodes(const Text& order) const;
  std::vector<const RyFilter*> layerConditions();
  int minimalLayerUnits() const;
  void report(int message, int field, int otherField) const;

  RyBarChart& chart_;
  Text validity_;
  std::vector<Text> dateOrders_;
  // By their texts, for the fields that there are at this revision of the tables.
  std::unordered_map<Text, std::unique_ptr<RyFilter>> compiled_;
  uint64_t structureRevision_ = 0;
  std::optional<int> minimalLayerWidth_;  // seconds; none: one time step
  bool showMessages_ = false;
};

}  // namespace app
