#pragma once

#include <vector>

#include "engine/links/port_code.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/routing.h"

namespace foundation {
template <class T>
class ValueList;
}

namespace engine {

// The ports that links may use at their start and at their end.
class YcLinkType : public KlObject, public KlRObj {
  KL_CLASS(49, 49)

 public:
  explicit YcLinkType(KlSystem* system = nullptr);  // without ports, from left to right
  YcLinkType(KlSystem* system, PortCode start, LinkFlow flow, PortCode end);
  // The two that a chart system starts with: right to left side, and bottom to top side.
  static Ref<YcLinkType> makeDefault(KlSystem* system, LinkFlow flow);
  ~YcLinkType() noexcept override;
  ClassId getApiType() const override { return classId; }

  std::vector<PortCode> getCodes(LinkEnd end) const;
  void addCode(LinkEnd end, PortCode code);
  bool removeCode(LinkEnd end, PortCode code);  // the first such one; false without one
  // The first entry that accepts the port; without one the port itself.
  PortCode findCode(LinkEnd end, PortCode port) const;
  // A walk for callers; nothing at its end.
  std::optional<PortCode> getFirstCode(LinkEnd end);
  std::optional<PortCode> getNextCode(LinkEnd end);

  LinkFlow flow = LinkFlow::leftToRight;
  // Sets the flow, and exchanges the middle ports of the other flow for those of this one.
  void turnTo(LinkFlow newFlow);
  int32_t option = -3;  // −3, −2 or −1; for the layouters of nets

  void fields(Fields& fields) override;

 private:
  using Codes = ValueList<int32_t>;  // packed
  Codes& codesOf(LinkEnd end) const { return *codes_[int(end)]; }
  void loadOldCodes(Archive& archive, LinkEnd end);

  Ref<Codes> codes_[2];  // by LinkEnd
};

}  // namespace engine
