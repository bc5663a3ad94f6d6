#pragma once

#include <cstdint>

#include "app/base/texts/text.h"

// A definition and a configuration for a plain plan of the spring of 2027: a table of four columns,
// a scale of days, bars with their progress, milestones, links, and weekends off.
namespace support {

// The fields of the table "Maindata", and of "Relation", which has no key.
struct PlanField {
  enum { id, name, start, end, duration, done, code, team, totalFloat };
};
struct RelationField {
  enum { predecessor = 10000, successor, type, lag };
};

// What the layers are filled with.
struct PlanColor {
  static constexpr uint32_t task = 0xB5D2F4;
  static constexpr uint32_t done = 0x2F6DB5;
  static constexpr uint32_t milestone = 0xF2B134;
  static constexpr uint32_t link = 0x44506A;
};

extern const app::TextView kPlanDefinition;
extern const app::TextView kPlanConfiguration;

}  // namespace support
