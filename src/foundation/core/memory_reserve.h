#pragma once

namespace foundation {

// Memory for an end in good order. What ends takes lists of its parts, tells others, and can't
// fail; so it keeps something back for the time when there is no memory left.
//
// It is mapped apart from the heap, which would serve it from pages that are in use: so it takes
// address space, and no room.
class MemoryReserve {
 public:
  MemoryReserve();  // throws std::bad_alloc
  ~MemoryReserve() { release(); }
  MemoryReserve(const MemoryReserve&) = delete;
  MemoryReserve& operator=(const MemoryReserve&) = delete;

  // While one of these lives, its thread gets memory as long as the reserve helps. One that was
  // needed before is made anew first, if there is memory again.
  class Use {
   public:
    explicit Use(MemoryReserve& reserve);
    ~Use();
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

   private:
    MemoryReserve* outer_;
  };

  void release();
  void restore();

 private:
  void* kept_ = nullptr;
};

}  // namespace foundation
