/*
 * Builds a pair of routers for each relationship, one for orthogonal links and one for the rest,
 * with ports from the configuration or from defaults. The constructor does all the reading;
 * getLinkRouter then only looks up a name and picks from the pair. Both rest on one numbering: the
 * standard relationships come first, further ones follow.
 */
#include "app/model/links/link_routers.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "wrapper/layouters.h"

namespace app {
namespace {

// The ports at one end of a bar, as LinkTypeAttr counts them.
struct BarEnd {
  TextView middle;
  TextView withCorners;  // for "SpecialLinkRouting"
  TextView direct;       // for links that are not orthogonal
};
constexpr BarEnd kBarStart{u"4", u"4,-1001,-1003", u"-50953,-50951,4"};
constexpr BarEnd kBarFinish{u"2", u"2,1001,1003", u"50953,50951,2"};

struct Relationship {
  TextView key;
  BarEnd from;
  BarEnd to;
};
constexpr Relationship kStandardRelationships[] = {
    {u"FS", kBarFinish, kBarStart},
    {u"FF", kBarFinish, kBarFinish},
    {u"SS", kBarStart, kBarStart},
    {u"SF", kBarStart, kBarFinish},
};
constexpr std::size_t kStandardCount = std::size(kStandardRelationships);

// The value -1 ends the list and so cannot be a port, while other negative numbers can:
// "4,-1001,-1003" gives three ports.
std::vector<int> readPorts(KlBAIniFile& ini, TextView key, TextView byDefault) {
  constexpr int kEndOfList = -1;
  std::vector<int> ports;
  for (int port = ini.readFirstSubInt(key, byDefault); port != kEndOfList;
       port = ini.readNextSubInt()) {
    ports.push_back(port);
  }
  return ports;
}

LinkRouters::Router makeRouter(GfProject& project, LinkRouters::Ports ports) {
  auto router = std::make_unique<GfLinkRouter>(project);
  for (const int port : ports.predecessor) router->set(LinkTypeAttr::addStartPort, port);
  for (const int port : ports.successor) router->set(LinkTypeAttr::addEndPort, port);
  return {std::move(ports), std::move(router)};
}

// Pads to two digits: 0 gives "00", 7 gives "07" and 12 gives "12".
Text keyOfFurtherRelationship(std::size_t number) {
  return (number < 10 ? u"0" : u"") + toText(static_cast<int64_t>(number));
}

}  // namespace

LinkRouters::LinkRouters(RyMultiProject& project, KlBAIniFile& ini) {
  // The section must be chosen before the reads below, including those in readPorts.
  ini.setSection(u"BarRelationships");
  graphicalRelationships_ = ini.readBool(u"GraphicalRelationships", true);
  const bool special = project.getParameterData().getFlag(ParameterFlag::specialLinkRouting);
  const auto orthogonal = [&](const BarEnd& end) { return special ? end.withCorners : end.middle; };
  const auto& names = project.getGlobalDataHolder().getRelationships();

  // With two names, the four standard pairs are still made. With six, the indices 4 and 5 get the
  // keys "00" and "01", and take the ports of "FS" as defaults.
  for (std::size_t i = 0; i < std::max(kStandardCount, names.size()); ++i) {
    const bool isStandard = i < kStandardCount;
    const Relationship& like = kStandardRelationships[isStandard ? i : 0];
    const Text key = isStandard ? Text(like.key) : keyOfFurtherRelationship(i - kStandardCount);
    routers_.push_back(
        {makeRouter(project, {readPorts(ini, key + u"PrePorts", orthogonal(like.from)),
                              readPorts(ini, key + u"SucPorts", orthogonal(like.to))}),
         makeRouter(project, {readPorts(ini, key + u"PrePortsTD", like.from.direct),
                              readPorts(ini, key + u"SucPortsTD", like.to.direct)})});
    if (i >= names.size()) continue;
    relationships_.emplace(names[i].name, i);
    if (!isStandard) relationships_.emplace(names[i].shortText, i);
  }
  // The standard keys come last because emplace keeps an entry that exists: a name from the
  // settings that equals such a key goes before it.
  for (std::size_t i = 0; i < kStandardCount; ++i) {
    relationships_.emplace(kStandardRelationships[i].key, i);
  }
}

LinkRouters::~LinkRouters() = default;

const LinkRouters::Router& LinkRouters::getLinkRouter(TextView relationship,
                                                      RoutingKind routing) const {
  const auto found = relationships_.find(relationship);
  const bool known = graphicalRelationships_ && found != relationships_.end();
  // An unknown relationship falls back to the first pair, that of "FS", and so does every one when
  // graphical relationships are off. That pair always exists, as the constructor makes at least
  // the standard ones.
  const Pair& pair = routers_[known ? found->second : 0];
  return routing == RoutingKind::corridor ? pair.orthogonal : pair.other;
}

}  // namespace app
