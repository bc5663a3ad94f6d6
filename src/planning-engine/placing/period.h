#pragma once

#include "planning-engine/placing/search.h"

namespace planning {

// What a period has for an operation.
struct Offer {
  double whole;     // capacity of the period, and
  double free;      //     what is free of it
  double load;      // that the operation would book
  double start;     // where the work would start, seen in the direction: load that fits in before
  double rate = 0;  // load that the operation does in a whole period
  bool waits = false;  // for something that ends within the period
};

Offer offerOf(const Search& search, int period);

// Why the operation can't go on in the period: a Reason. Where a rule knows more, `period` moves to
// the last one from which no start is of use either.
int refusalOf(Search& search, const Offer& offer, int& period);

}  // namespace planning
