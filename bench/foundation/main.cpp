#include "bench/foundation/cases.h"

int main() {
  benchArchives();
  benchDates();
}
