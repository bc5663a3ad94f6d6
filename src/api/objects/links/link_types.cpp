/*
 * Holds the table of attributes for link types, which the layouter functions use when a handle
 * names one. Ports cross this border as decimal numbers: changePorts turns them into codes, and
 * walkPorts turns codes back. Each end of a link is walked through the link type, which keeps the
 * place, so the first port has to be asked for before the next.
 */
#include "api/objects/links/layouters.h"
#include "engine/links/link_type.h"
#include "vocabulary/layouter.h"

namespace api {
namespace {

template <auto change, LinkEnd end>
void changePorts(YcLinkType& type, int32_t decimal) {
  // A number that is no port code is refused before the link type changes.
  const std::optional<PortCode> port = PortCode::fromDecimal(decimal);
  if (!port) refuse(Result::outOfRange);
  (type.*change)(end, *port);
}

template <auto step, LinkEnd end>
int32_t walkPorts(YcLinkType& type) {
  const std::optional<PortCode> port = (type.*step)(end);
  // 0 tells the caller that the walk has ended.
  return port ? port->decimal() : 0;
}

constexpr AttributeRows kLinkTypeRows = attributes({
    gets(LinkTypeAttr::kind, [](YcLinkType&) { return LayouterKind::linkType; }),
    sets<changePorts<&YcLinkType::addCode, LinkEnd::start>>(LinkTypeAttr::addStartPort),
    sets<changePorts<&YcLinkType::addCode, LinkEnd::end>>(LinkTypeAttr::addEndPort),
    sets<changePorts<&YcLinkType::removeCode, LinkEnd::start>>(LinkTypeAttr::removeStartPort),
    sets<changePorts<&YcLinkType::removeCode, LinkEnd::end>>(LinkTypeAttr::removeEndPort),
    gets<walkPorts<&YcLinkType::getFirstCode, LinkEnd::start>>(LinkTypeAttr::firstStartPort),
    gets<walkPorts<&YcLinkType::getNextCode, LinkEnd::start>>(LinkTypeAttr::nextStartPort),
    gets<walkPorts<&YcLinkType::getFirstCode, LinkEnd::end>>(LinkTypeAttr::firstEndPort),
    gets<walkPorts<&YcLinkType::getNextCode, LinkEnd::end>>(LinkTypeAttr::nextEndPort),

    value<&YcLinkType::flow>(LinkTypeAttr::flow)
        .oneOf<LinkFlow::leftToRight, LinkFlow::topToBottom>(),
    sets<&YcLinkType::turnTo>(LinkTypeAttr::turnTo)
        .map<MainFlow::leftToRight, LinkFlow::leftToRight, MainFlow::topToBottom,
             LinkFlow::topToBottom>(),
    value<&YcLinkType::option>(LinkTypeAttr::stored14).in<-3, -1>(),
});

}  // namespace

// A constexpr object would be visible in this source alone; the extern declaration in the header
// included above lets layouters.cpp link to it.
constexpr Attributes kLinkTypeAttributes{.rows = kLinkTypeRows, .before = needResultPointer};

}  // namespace api
