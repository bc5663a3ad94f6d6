#pragma once

#include <memory>
#include <vector>

#include "app/engine_names.h"
#include "wrapper/data.h"

namespace app {

class RyMultiProject;
class RyNode;

// Holds records as a node or link does, without being in the chart: the state before a change, or
// new values on their way. It is read and written by field references.
class RyDCCarrier : public GfDCCarrier {
 public:
  explicit RyDCCarrier(RyMultiProject& project);
  // With an empty record of that table.
  RyDCCarrier(RyMultiProject& project, int dataContainerIndex);
  // With copies of all records of the source, the related ones too.
  RyDCCarrier(RyMultiProject& project, const GfDCUser& source);
  // With a record that stays the caller's, and must outlive the carrier, in the place of the
  // source's first one, and with those of other tables that it leads to.
  RyDCCarrier(RyMultiProject& project, const GfDCUser& source, RyNode& record);
  ~RyDCCarrier() override;

  int copyFrom(const GfDCUser& source);  // answers how many records were copied

 private:
  void entryWritten(int32_t entry) override;
  RyNode* provideOwnRecord(int dataContainerIndex);
  void dropRecord(int dataContainerIndex);

  RyMultiProject& project_;
  std::vector<std::unique_ptr<RyNode>> ownRecords_;  // by data-container index
};

}  // namespace app
