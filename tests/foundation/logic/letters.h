#pragma once

#include <array>
#include <string>
#include <string_view>

#include "foundation/collections/ordered.h"
#include "foundation/core/boxes.h"
#include "foundation/logic/structure.h"

namespace foundation {

// Objects A to Z for the nodes and links of a structure, and texts that show it.
class Letters {
 public:
  Letters() {
    for (int i = 0; i < 26; ++i) objects_[i] = new KlInteger('A' + i);
  }
  KlObject* operator[](char letter) const {
    return letter == ' ' ? nullptr : objects_[letter - 'A'].get();
  }

  static char of(const KlObject* object) {
    return object ? static_cast<char>(static_cast<const KlInteger*>(object)->value()) : '-';
  }

  // Adds links such as "AB ABx": from A to B, the second one with the object X. Nodes are made in
  // the order in which they are named.
  void link(KlLogicStructure& structure, std::string_view links) const {
    for (std::size_t at = 0; at < links.size(); at = links.find_first_not_of(' ', at)) {
      const std::string_view link = links.substr(at, links.find(' ', at) - at);
      for (const char letter : link.substr(0, 2)) structure.addNode((*this)[letter]);
      KlObject* const object = link.size() > 2 ? (*this)[static_cast<char>(link[2] - 32)] : nullptr;
      structure.addLink((*this)[link[0]], (*this)[link[1]], object);
      at += link.size();
    }
  }

 private:
  std::array<Ref<KlObject>, 26> objects_;
};

// What a function of a structure collects.
template <class Collect>
std::string collected(Collect collect) {
  Local<KlOrdCltn> objects;
  collect(objects);
  std::string letters;
  for (const KlObject* object : objects) letters += Letters::of(object);
  return letters;
}

// All objects with their successors and the objects of the links: "A>BC B C<a".
inline std::string shown(const KlLogicStructure& structure) {
  std::string text;
  for (const KlLogicNode* const node : structure.allNodes()) {
    const KlObject* const object = node->getObject();
    text += text.empty() ? "" : " ";
    text += Letters::of(object);
    if (structure.getNumSuc(object) > 0) text += '>';
    text += collected([&](auto& successors) { structure.getSucNodes(object, successors); });
    for (const KlObject* const link : node->getPreLinkObjs()) {
      if (link) text += static_cast<char>(Letters::of(link) + 32);
    }
  }
  return text;
}

}  // namespace foundation
