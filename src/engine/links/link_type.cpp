/*
 * Keeps the ports that links may use as two lists of packed codes, one for each end, and searches
 * them in order, so the first entry that accepts a port wins. Turning the flow swaps just the
 * middle ports and leaves other entries alone. A walk ends at a packed 0 and keeps its position in
 * the list itself, so each end has one walk at a time.
 */
#include "engine/links/link_type.h"

#include <algorithm>

#include "foundation/collections/collection.h"
#include "foundation/collections/values.h"
#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

PortCode middlePortOf(LinkFlow flow, LinkEnd end) {
  if (flow == LinkFlow::leftToRight)
    return PortCode(end == LinkEnd::start ? Side::right : Side::left);
  return PortCode(end == LinkEnd::start ? Side::bottom : Side::top);
}

std::optional<PortCode> codeUnlessEnd(int32_t packed) {
  if (packed == 0) return {};
  return PortCode::fromPacked(packed);
}

// The numbers in a list of an old file, which may hold them as objects.
std::vector<int32_t> numbersIn(KlObject* list) {
  // A null list passes neither cast and gives no numbers; members that are no KlInteger are
  // skipped.
  if (const auto* const plain = dynamic_cast<KlOrdCltnOfLong*>(list)) {
    return {plain->begin(), plain->end()};
  }
  std::vector<int32_t> numbers;
  if (const auto* const objects = dynamic_cast<const KlCollection*>(list)) {
    for (const KlObject* const member : as<KlObject>(*objects)) {
      if (const auto* const number = dynamic_cast<const KlInteger*>(member)) {
        numbers.push_back(number->value());
      }
    }
  }
  return numbers;
}

}  // namespace

YcLinkType::YcLinkType(KlSystem* system) : KlRObj(system), codes_{make<Codes>(), make<Codes>()} {}

YcLinkType::YcLinkType(KlSystem* system, PortCode start, LinkFlow flow, PortCode end)
    : YcLinkType(system) {
  this->flow = flow;
  addCode(LinkEnd::start, start);
  addCode(LinkEnd::end, end);
}

Ref<YcLinkType> YcLinkType::makeDefault(KlSystem* system, LinkFlow flow) {
  return make<YcLinkType>(system, middlePortOf(flow, LinkEnd::start), flow,
                          middlePortOf(flow, LinkEnd::end));
}

YcLinkType::~YcLinkType() noexcept = default;

std::vector<PortCode> YcLinkType::getCodes(LinkEnd end) const {
  std::vector<PortCode> codes;
  for (const int32_t packed : codesOf(end)) codes.push_back(PortCode::fromPacked(packed));
  return codes;
}

void YcLinkType::addCode(LinkEnd end, PortCode code) {
  if (code != PortCode()) codesOf(end).add(code.packed());
}

bool YcLinkType::removeCode(LinkEnd end, PortCode code) {
  // The list's remove answers 0 on success.
  return codesOf(end).remove(code.packed()) == 0;
}

PortCode YcLinkType::findCode(LinkEnd end, PortCode port) const {
  for (const PortCode code : getCodes(end)) {
    if (code.accepts(port)) return code;
  }
  // Reached for an empty list too, so callers get a code in every case.
  return port.withoutTolerance();
}

std::optional<PortCode> YcLinkType::getFirstCode(LinkEnd end) {
  return codeUnlessEnd(codesOf(end).getFirst());
}

std::optional<PortCode> YcLinkType::getNextCode(LinkEnd end) {
  return codeUnlessEnd(codesOf(end).getNext());
}

void YcLinkType::turnTo(LinkFlow newFlow) {
  const LinkFlow other =
      newFlow == LinkFlow::leftToRight ? LinkFlow::topToBottom : LinkFlow::leftToRight;
  flow = newFlow;
  for (const LinkEnd end : bothEnds) {
    const PortCode port = middlePortOf(flow, end);
    // Turning twice adds no duplicate. A start list of right and top that turns to topToBottom
    // gains bottom and loses right, which leaves top and bottom.
    if (!codesOf(end).includes(port.packed())) addCode(end, port);
    removeCode(end, middlePortOf(other, end));
  }
}

void YcLinkType::fields(Fields& fields) {
  // Files name the axis along which the links run.
  Axis axis = flow == LinkFlow::leftToRight ? Axis::x : Axis::y;
  // Saving writes the axis derived from the flow; loading replaces it, and the next line turns it
  // back into a flow.
  fields.u8(axis);
  flow = axis == Axis::x ? LinkFlow::leftToRight : LinkFlow::topToBottom;
  // Files hold the list of the end before that of the start.
  for (const LinkEnd end : {LinkEnd::end, LinkEnd::start}) {
    if (fields.loading() && fields.archive().isVersionBefore(11, 12, 1998)) {
      loadOldCodes(fields.archive(), end);
    } else {
      fields.required(codes_[int(end)]);
    }
  }
  fields.since(25, 2, 1993).i32(option);
  KlRObj::fields(fields);
}

void YcLinkType::loadOldCodes(Archive& archive, LinkEnd end) {
  // The capture loads the list at once, which keeps the archive's reading order; the conversion
  // waits until whenLoaded runs it.
  archive.whenLoaded([this, end, list = archive.load()] {
    for (const int32_t old : numbersIn(list)) addCode(end, PortCode::fromOldLinkCode(old));
  });
}

}  // namespace engine
