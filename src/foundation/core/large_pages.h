#pragma once

namespace foundation {

// Sees that the heap goes on growing in large pages. The system hands out small ones singly, when
// they are first written, which takes a third of the time of a first load. Costs next to nothing
// while the heap keeps its size. With a heap or a system of another make, nothing changes.
void growInLargePages();

}  // namespace foundation
