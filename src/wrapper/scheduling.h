#pragma once

#include <vector>

#include "vocabulary/scheduling_commands.h"
#include "wrapper/core/client.h"

// The scheduling library has objects of its own beside the engine's. Its failures are only
// answered, as a GsResult or Result. As attributes, dates are texts in the format of its client.
namespace wrapper {

class GfgsNode;

// It ends with the engine's client, at the latest.
class GfgsClient : public Typed<GfObject, GsClientAttr> {
 public:
  explicit GfgsClient(GfClient& client);
};

// A net of activities.
class GfgsProject : public Typed<GfObject, GsProjectAttr> {
 public:
  explicit GfgsProject(GfgsClient& client);

  // Those with other results than when GsProjectAttr::forgetChanges was set.
  std::vector<GfgsNode*> getChangedNodes() const;

 protected:
  int write(Access& access) override;
};

// What the scheduler has to know of an activity, and what it has found out: the attributes of these
// names. Dates are seconds, and 0 is none.
struct ActivitySetup {
  GsNodeKind kind{};
  const GfCalendar* calendar = nullptr;
  TimeUnit timeUnit{};
  int32_t duration = 0;
  uint32_t actualStart = 0;
  uint32_t actualEnd = 0;
  uint32_t startNotEarlierThan = 0;
  uint32_t endNotLaterThan = 0;
};
struct ActivityResults {
  uint32_t earlyStart = 0;
  uint32_t earlyEnd = 0;
  uint32_t lateStart = 0;
  uint32_t lateEnd = 0;
  int32_t totalFloat = 0;
  int32_t freeFloat = 0;
  TimeUnit timeUnit{};  // of the floats
};

class GfgsNode : public Typed<GfObject, GsNodeAttr> {
 public:
  explicit GfgsNode(GfgsProject& project);

  int setUp(const ActivitySetup& setup);
  ActivityResults getResults() const;
};

class GfgsLink : public Typed<GfObject, GsLinkAttr> {
 public:
  explicit GfgsLink(GfgsProject& project, GsLinkType type = GsLinkType::finishStart);
};

class GfgsScheduler : public Typed<GfObject, GsSchedulerAttr> {
 public:
  explicit GfgsScheduler(GfgsClient& client);

  int schedule(GfgsProject& project);
};

}  // namespace wrapper
