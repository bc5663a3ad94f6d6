#pragma once

#include "api/commands/object_kind.h"

namespace engine {
class YcNetChart;
class YcStructure;
}  // namespace engine

// What the commands for layouters, link types and nets share.
namespace api {

extern const Attributes kLinkTypeAttributes;

// A check before the rows of a table: a get needs a place for its answer.
int needResultPointer(Call& call, uint32_t needs);

// The structure of a handle, or the net of the project that it names; null for any other object.
YcStructure* netOf(KlObject* object);

// Result::foreignObject unless the node or structure is of the chart's project.
template <class T>
T& ofSameProject(T& object, const auto& chart) {
  if (object.getProject() != chart.getProject()) refuse(Result::foreignObject);
  return object;
}

}  // namespace api
