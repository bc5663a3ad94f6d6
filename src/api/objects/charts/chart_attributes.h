#pragma once

#include "api/commands/object_kind.h"
#include "engine/core/chart/chart.h"

// What the attribute tables of charts share.
namespace api {

// The table of all charts leads on to these. The second one, and those of nets and trees behind it,
// refuse other kinds of chart, each with a result of its own.
extern const Attributes kChartOutputAttributes;
extern const Attributes kBarChartAttributes;
extern const Attributes kTreeChartAttributes;

inline constexpr uint32_t kRepaintsChart = 1;  // the effect of a row
void afterChartAttribute(Call& call, uint32_t effect);

template <auto setting>
constexpr Attribute chartSetting(const auto& name) {
  return member<&YcChart::settings, setting>(name);
}

template <auto setting>
constexpr Attribute linkSetting(const auto& name) {
  return member<&YcChart::settings, &ChartSettings::links, setting>(name);
}

template <auto setting>
constexpr Attribute storedSetting(const auto& name) {
  return member<&YcChart::settings, &ChartSettings::stored, setting>(name);
}

template <Updates updates>
void runUpdates(YcChart& chart, UpdateState state) {
  chart.setUpdatesSuspended(updates, state != UpdateState::on);
}

template <Updates updates>
UpdateState stateOfUpdates(const YcChart& chart) {
  return chart.isSuspended(updates) ? UpdateState::off : UpdateState::on;
}

// For a name whose value is an UpdateState, and for one whose value is yes or no.
template <Updates updates>
constexpr Attribute updateState(const auto& name) {
  const Attribute row = value<runUpdates<updates>, stateOfUpdates<updates>>(name);
  return row.oneOf<UpdateState::on, UpdateState::off>();
}

template <Updates updates>
constexpr Attribute updateSwitch(const auto& name) {
  return updateState<updates>(name).template map<true, UpdateState::on, false, UpdateState::off>();
}

template <ClassId group>
void chooseTableType(YcChart& chart, int type) {
  chart.createObjectTable(group, type);
}

template <ClassId group>
int tableTypeOf(YcChart& chart) {
  return chart.findTable(group) ? chart.getTableType(group) : KlTableManager::library;
}

template <class Group>
constexpr Attribute tableType(const auto& name) {
  return value<chooseTableType<Group::classId>, tableTypeOf<Group::classId>>(name);
}

// Bits that callers give as letters, in either case; the first letter is the lowest bit. A strange
// letter ends the text with Result::emptyText.
int parseLetterFlags(std::u16string_view letters, std::u16string_view text, uint8_t& flags);
std::u16string spellLetterFlags(std::u16string_view letters, uint8_t flags);

}  // namespace api
