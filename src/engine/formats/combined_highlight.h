#pragma once

#include <span>
#include <vector>

#include "engine/formats/highlight.h"

namespace engine {

// Highlights that lie over each other: of each value it has that of the highest one that sets it.
// It lasts as long as somebody holds it; YcHilite::combineWith finds it meanwhile.
class YcCombiHilite : public YcHilite {
  KL_CLASS(99, YcHilite::classId)

 public:
  explicit YcCombiHilite(KlSystem* system) : YcHilite(system) {}  // for loading
  explicit YcCombiHilite(std::vector<YcHilite*> components);
  ~YcCombiHilite() noexcept override;

  std::span<YcHilite* const> getComponents() const override { return components_; }
  // Takes over the present values of its components.
  void resolve();

  void fields(Fields& fields) override;

 private:
  void join(std::vector<YcHilite*> components);

  std::vector<YcHilite*> components_;  // with a use of each
};

// Equal ones keep their order.
void sortByPriority(std::vector<YcHilite*>& hilites);

}  // namespace engine
