#pragma once

#include "vocabulary/scheduling_commands.h"
#include "wrapper/core/client.h"

// The scheduling library has objects of its own beside the engine's. Its failures are only
// answered, as a GsResult or Result; dates cross as texts in the format of its client.
namespace wrapper {

// It ends with the engine's client, at the latest.
class GfgsClient : public Typed<GfObject, GsClientAttr> {
 public:
  explicit GfgsClient(GfClient& client);
};

// A net of activities.
class GfgsProject : public Typed<GfObject, GsProjectAttr> {
 public:
  explicit GfgsProject(GfgsClient& client);

 protected:
  int write(Access& access) override;
};

class GfgsNode : public Typed<GfObject, GsNodeAttr> {
 public:
  explicit GfgsNode(GfgsProject& project);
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
