/*
 * Supplies tests with a ready client, project and chart, and owns the further wrapper objects that
 * they create.
 */
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "wrapper/appearance.h"
#include "wrapper/boxes.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/grids.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"
#include "wrapper/scales.h"
#include "wrapper/view.h"

namespace wrapper {

// A client with a project and a bar chart.
class Studio : public testing::Test {
 protected:
  // It lasts until after the client.
  template <class T>
  T& make(auto&&... arguments) {
    // The vector holds base pointers, so the cast restores the created type. References stay valid
    // when the vector grows, as only the pointers move.
    return static_cast<T&>(*objects_.emplace_back(std::make_unique<T>(arguments...)));
  }
  GfLink& link(GfNode& from, GfNode& to) {
    auto& link = make<GfLink>(project);
    link.set(LinkAttr::predecessor, &from);
    link.set(LinkAttr::successor, &to);
    return link;
  }

 private:
  // Declared before the client because members are destroyed in reverse: chart, project, client,
  // then these.
  std::vector<std::unique_ptr<GfObject>> objects_;

 protected:
  GfClient client;
  GfProject project{client};
  GfBarChart chart{project};
};

}  // namespace wrapper
