#pragma once

#include <vector>

#include "foundation/axis/section.h"
#include "foundation/collections/ordered.h"

namespace foundation {

// A row of sections that lie one behind the other and turn times or values into world coordinates,
// from 0 on. It holds its sections.
class KlAxis : public KlObject, public KlRObj {
 public:
  static constexpr ClassId apiType = 2217;
  ClassId getApiType() const override { return apiType; }
  ~KlAxis() noexcept override;

  const KlOrdCltn& getSections() const { return *sections_; }
  KlOrdCltn& getSections() { return *sections_; }
  bool containsSection(const KlSection* section) const { return sections_->includes(section); }

  // Puts a section where its start belongs: behind all that start before it. The first one starts
  // with the axis. Result::wrongClass for a section of another kind of axis, Result::noStartTime or
  // Result::noEndTime when a start or the end of the axis is missing.
  void addSection(KlSection* section);
  // The section before, or else the one behind, takes over the room.
  void removeSection(KlSection* section);

  // Computes the world coordinates from a section on. False, and no change, when they don't fit.
  bool adjustSection(KlSection* section);
  // Multiplies all widths. False, and no change, when the result doesn't fit.
  bool scaleSectionWidths(double factor);
  // The widths of the sections' basic units, to put them back later. Those of other sections than
  // the axis has are ignored.
  std::vector<double> getSectionWidths() const;
  void setSectionWidths(const std::vector<double>& widths);

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  // How one kind of axis differs from the other.
  struct Kind {
    ClassId section;  // of the sections that it takes
    AxisPlace unset;  // a start or end that is missing
    int outsideCode, presentCode, absentCode;
    const char* addSection;
    const char* removeSection;
    const char* removeWithoutEnds;
  };
  KlAxis(KlSystem* system, const Kind& kind);

  void setStart(AxisPlace start);
  void setEnd(AxisPlace end);

  // Whether a section may reach up to a world coordinate.
  virtual bool allows(const KlSection& section, double worldEnd) const = 0;

  AxisPlace start_;
  AxisPlace end_;

 private:
  KlSection* sectionAt(int index) const { return static_cast<KlSection*>(sections_->at(index)); }
  bool isSection(const KlObject* member) const { return member->isA() == kind_.section; }
  void checkEnds(const char* operation) const;
  // All sections. Where they would reach beyond 32 bits, their units get narrower.
  void layOut();
  void joinSections();

  const Kind& kind_;
  Ref<KlOrdCltn> sections_;
};

}  // namespace foundation
