/*
 * Compares the dictionary with long keys to `std::unordered_map` under the same load, and measures
 * how a set removes its own elements. Both maps get the same keys through one shared routine, and
 * are made and destroyed within the timed function, so that counts too. The set is filled
 * beforehand instead, and is new for each run because the work takes its elements out.
 */
#include <unordered_map>

#include "bench/foundation/cases.h"
#include "bench/growth.h"
#include "foundation/collections/dictionary.h"
#include "foundation/core/boxes.h"

using namespace foundation;

// Enters n keys, all different and in no order, and looks each of them up.
template <class Enter, class Find>
void enterAndFind(int n, Enter enter, Find find) {
  // The factor is odd, so the product modulo 2^32 differs for each i. Keys can be negative as
  // well, the first one at i = 1291.
  const auto key = [](int i) { return static_cast<std::int32_t>(i * 1'664'525u); };
  for (int i = 0; i < n; ++i) enter(key(i));
  int found = 0;
  for (int i = 0; i < n; ++i) found += find(key(i));
  if (found != n) std::printf("%d keys got lost\n", n - found);
}

void benchDictionaries() {
  constexpr int count = 100'000;
  const Ref<KlInteger> value = make<KlInteger>(1);
  bench::growth("KlLongKeyDictionary, enter and find", count, [&](int n) {
    return [&value, n] {
      Local<KlLongKeyDictionary> dictionary;
      enterAndFind(
          n, [&](std::int32_t key) { dictionary.addKey(key, value.get()); },
          [&](std::int32_t key) { return dictionary.atKey(key) != nullptr; });
    };
  });
  bench::growth("std::unordered_map, enter and find", count, [&](int n) {
    return [&value, n] {
      std::unordered_map<std::int32_t, Ref<KlObject>> map;
      enterAndFind(
          n, [&](std::int32_t key) { map.emplace(key, value.get()); },
          [&](std::int32_t key) { return map.contains(key); });
    };
  });
  bench::growth("KlOrdSet, remove in the order of arrival", count, [&](int n) {
    const Ref<KlOrdSet> set = make<KlOrdSet>();
    for (int i = 0; i < n; ++i) set->add(new KlInteger(i));
    return [set] { set->removeAll(*set); };
  });
}
