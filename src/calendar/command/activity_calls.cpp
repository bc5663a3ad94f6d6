/*
 * Sets up an activity, reads an activity's results and collects the changed nodes of a project,
 * each as one served command. The functions put the client and the object's handle into the
 * parameters and pass serve a lambda, in which call.target finds the object and checks its type. A
 * refusal inside the lambda ends it there, and its code becomes the return value.
 */
#include "calendar/command/activity_calls.h"

#include "calendar/command/call.h"

namespace calendar {

std::int32_t gsSetUpActivity(std::int32_t client, std::int32_t node, const GsActivitySetup& setup) {
  GsCommandParams params{.client = client, .object = node};
  return serve(GsCommand::setNodeAttr, params, [&](const Call& call) {
    auto& activity = call.target<GsNode>();
    activity.setKind(setup.kind);
    // Handle 0 means no calendar. An object of another type is refused with wrongType, and by then
    // the kind is already set.
    activity.set(&GsNode::calendar, setup.calendar
                                        ? &call.get<GsCalendar>(setup.calendar, GsResult::wrongType)
                                        : nullptr);
    activity.set(&GsNode::timeUnit, setup.timeUnit);
    activity.set(&GsNode::duration, static_cast<std::uint32_t>(setup.duration));
    activity.set(&GsNode::actualStart, setup.actualStart);
    activity.set(&GsNode::actualEnd, setup.actualEnd);
    activity.set(&GsNode::startNotEarlierThan, setup.startNotEarlierThan);
    activity.set(&GsNode::endNotLaterThan, setup.endNotLaterThan);
  });
}

std::int32_t gsGetResults(std::int32_t client, std::int32_t node, GsActivityResults* results) {
  GsCommandParams params{.client = client, .object = node};
  return serve(GsCommand::getNodeAttr, params, [&](const Call& call) {
    const auto& activity = call.target<GsNode>();
    *results = {activity.results(), activity.timeUnit};
  });
}

std::int32_t gsGetChangedNodes(std::int32_t client, std::int32_t project,
                               std::vector<std::int32_t>* nodes) {
  GsCommandParams params{.client = client, .object = project};
  return serve(GsCommand::getProjectAttr, params, [&](const Call& call) {
    auto& net = call.target<GsProject>();
    // getNextChangedNode gets no position, so the walk has to begin with getFirstChangedNode.
    // Handles are appended; what the vector held before stays.
    for (GsNode* node = net.getFirstChangedNode(); node; node = net.getNextChangedNode())
      nodes->push_back(call.system.handles().getHandleFromObj(node));
  });
}

}  // namespace calendar
