#pragma once

#include <memory>
#include <vector>

#include "vocabulary/node.h"
#include "vocabulary/project.h"
#include "wrapper/core/client.h"

namespace wrapper {

// Holds charts, nodes, links, their data and their calendars.
class GfProject : public Typed<GfObject, ProjectAttr> {
 public:
  explicit GfProject(GfClient& client);
  GfProject(GfClient& client, Handle handle);
  ~GfProject() override;

  // Deletes the project with all that it holds, and stands for a new one.
  int recreate();

  // The project's tree. `nodes` is a node, a collection or a selector; without a reference node,
  // the root is meant.
  int insertNode(GfNode& node, TreePlace place, const GfNode* reference);
  int cutNodes(const GfObject& nodes);
  int pasteNodes(GfNode& node, TreePlace place, const GfNode* reference);

 protected:
  int write(Access& access) override;

 private:
  friend class GfClient;
  GfProject(GfClient& client, Handle handle, Ownership ownership);
  static std::unique_ptr<GfProject> ofLoaded(GfClient& client, Handle handle);

  std::vector<std::unique_ptr<GfObject>> loaded_;  // the wrappers of what came from a file
};

}  // namespace wrapper
