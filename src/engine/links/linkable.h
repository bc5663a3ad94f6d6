#pragma once

#include <cstddef>
#include <iterator>
#include <optional>
#include <vector>

#include "engine/graph/graph_object.h"
#include "engine/links/port_code.h"

namespace engine {

class Lead;
class YcLinkSection;
class YcUnqLinkSect;

// The point of a port whose node has no place for it.
constexpr PointWd kNowhere{-100, -100};

// What lies between the line of a section and the object that it leads to: a corner, or the stub
// of a port.
struct Join {
  PointWd own;    // where this object's line starts; the point of a port
  PointWd other;  // where the line that comes in ends; the end of a port's stub
};

// The sections that lead to an object, in the order in which they came.
class Predecessors {
 public:
  class Iterator {
   public:
    using value_type = YcLinkSection*;
    using reference = YcLinkSection*;
    using difference_type = std::ptrdiff_t;
    using iterator_category = std::input_iterator_tag;
    using iterator_concept = std::forward_iterator_tag;

    Iterator() = default;
    explicit Iterator(const Lead* lead) : lead_(lead) {}
    YcLinkSection* operator*() const;
    Iterator& operator++();
    Iterator operator++(int) {
      const Iterator before = *this;
      ++*this;
      return before;
    }
    bool operator==(const Iterator&) const = default;

   private:
    const Lead* lead_ = nullptr;
  };

  Iterator begin() const { return Iterator(first_); }
  Iterator end() const { return {}; }
  bool empty() const { return !first_; }
  bool hasSeveral() const { return first_ != last_; }
  YcLinkSection* front() const { return *begin(); }

 private:
  friend class Lead;
  Lead* first_ = nullptr;
  Lead* last_ = nullptr;
};

// A member of the chain that draws a link: a port, or a section of its line.
//
//   start port <- section <- unique section -> section -> section -> end port
//
// Each section holds the object that it leads to. Links that run the same way share sections, so an
// object can have several predecessors; it knows them all, and holds none.
class YcLinkableObj : public YcGraphObject {
  KL_CLASS(50, 50, 27)

 private:
  friend class Lead;
  Predecessors predecessors_;  // here, since subclasses go on right behind `linkValue`

 public:
  using YcGraphObject::YcGraphObject;

  // The band along which the link runs here, and the one across it from which it comes.
  virtual YcBand* getBand() const = 0;
  virtual YcBand* getFromBand() const = 0;

  virtual YcLinkableObj* getNextObj() const { return nullptr; }
  const Predecessors& getPredecessors() const { return predecessors_; }
  // The one that comes straight on, and those that turn in from the sides.
  virtual YcLinkSection* getMidPrecObj() const { return nullptr; }
  virtual YcLinkSection* getLeftPrecObj() const { return nullptr; }
  virtual YcLinkSection* getRightPrecObj() const { return nullptr; }
  // Of all links that run through this object, the nearest first.
  std::vector<YcUnqLinkSect*> collectUniqueSections();
  // Of the one that is reached by going back straight on wherever that is possible.
  YcUnqLinkSect* findInChain();

  // For a line that comes from the band `asking`: where it ends, and what follows it.
  virtual PointWd getRefPoint(const YcBand* asking = nullptr) const = 0;
  virtual std::optional<Join> getJoinCoord(const YcBand* asking, bool forUpdate = false) const = 0;
  virtual void drawJoin(YcView& view, const YcBand* asking, YcHilite& hilite) = 0;

  // Counts the links through this object whose unique sections have a value themselves, from 0
  // behind that section and from `startSide` before it.
  static constexpr int32_t startSide = INT32_MIN;
  int32_t linkValue = 0;

  void fields(Fields& fields) override;

 protected:
  virtual void predecessorLeft(YcLinkSection& /*section*/) {}
};

// An end of a section: it holds the object that it leads to, and makes the section one of that
// object's predecessors.
class Lead {
 public:
  explicit Lead(YcLinkSection& section) : section_(section) {}
  ~Lead() { set(nullptr); }
  Lead(const Lead&) = delete;
  Lead& operator=(const Lead&) = delete;

  YcLinkableObj* get() const { return target_.get(); }
  void set(Ref<YcLinkableObj> target);
  void fields(Fields& fields);

 private:
  friend class Predecessors;
  void join(Predecessors& others);
  void leave(Predecessors& others);

  YcLinkSection& section_;
  Ref<YcLinkableObj> target_;
  Lead* previous_ = nullptr;  // among the target's predecessors, like the next one
  Lead* next_ = nullptr;
};

inline YcLinkSection* Predecessors::Iterator::operator*() const { return &lead_->section_; }
inline Predecessors::Iterator& Predecessors::Iterator::operator++() {
  lead_ = lead_->next_;
  return *this;
}

// A point where links met, in the oldest files. It is read and never used.
class YcJoin : public KlObject {
  KL_CLASS(97)

 public:
  void fields(Fields& fields) override;
};

}  // namespace engine
