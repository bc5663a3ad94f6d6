/*
 * Runs the measurements of working time first, then those of scheduling.
 */
#include "bench/calendar/cases.h"

int main() {
  benchWorktime();
  benchScheduling();
}
