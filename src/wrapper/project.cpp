/*
 * Creates, loads and empties projects, and moves nodes about in their trees. A project from a file
 * owns the wrappers of its contents in `loaded_`, which only refer to their objects and so are
 * cleared before the project is replaced. The tree calls hand on handles and return the engine's
 * result.
 */
#include "wrapper/project.h"

#include "vocabulary/data.h"
#include "wrapper/core/family.h"
#include "wrapper/loading.h"
#include "wrapper/nodes.h"

namespace wrapper {

constexpr Family kProjects{ObjectType::project, ycCreateProject, ycDeleteProject, ycSetProjectAttr,
                           ycGetProjectAttr};

GfProject::GfProject(GfClient& client) : Typed(kProjects, client, 0) {}
GfProject::GfProject(GfClient& client, Handle handle)
    : GfProject(client, handle, Ownership::refers) {}
GfProject::GfProject(GfClient& client, Handle handle, Ownership ownership)
    : Typed(kProjects, client, handle, ownership) {}
GfProject::~GfProject() = default;

std::unique_ptr<GfProject> GfProject::ofLoaded(GfClient& client, Handle handle) {
  // The constructor that takes an ownership is private, which rules out make_unique.
  std::unique_ptr<GfProject> project(new GfProject(client, handle, Ownership::owns));
  project->loaded_ = wrapObjectsOf(*project);
  return project;
}

int GfProject::recreate() {
  GfClient* const client = getClient();
  if (!client) return Result::wrongObject;
  // The wrappers go while their objects still exist, then the old project, and only then is a new
  // one created.
  loaded_.clear();
  end();
  create(*client, 0);
  return getHandle() != 0 ? Result::ok : client->getLastErrorCode();
}

int GfProject::write(Access& access) {
  // Emptying also drops the members, links before the nodes they join, and before the engine is
  // told. An access with a family of its own is aimed elsewhere and drops nothing.
  if (access.id == ProjectAttr::empty && !access.family) {
    for (const ObjectType type : {ObjectType::link, ObjectType::node, ObjectType::dataContainer}) {
      dropMembers(type);
    }
  }
  return GfObject::write(access);
}

int GfProject::insertNode(GfNode& node, TreePlace place, const GfNode* reference) {
  return call(ycInsertNode, node.getHandle(), static_cast<int32_t>(place), handleOf(reference));
}

int GfProject::cutNodes(const GfObject& nodes) { return call(ycCutNodes, nodes.getHandle()); }

int GfProject::pasteNodes(GfNode& node, TreePlace place, const GfNode* reference) {
  return call(ycPasteNodes, node.getHandle(), static_cast<int32_t>(place), handleOf(reference));
}

}  // namespace wrapper
