/*
 * Runs the foundation benchmarks one after another; none depends on another.
 */
#include "bench/foundation/cases.h"

int main() {
  benchDictionaries();
  benchArchives();
  benchDates();
  benchAxes();
}
