#pragma once

#include <memory>
#include <unordered_map>

#include "app/appearance/formats/format.h"
#include "app/appearance/node_status.h"
#include "app/elements/highlight.h"

namespace app {

// A format and a highlight that belong together, under one name: the look of a kind of table row.
// Each holds its own engine objects.
class RyAppearance : public RyAttribute {
 public:
  RyAppearance() = default;
  RyAppearance(const RyFormat& format, const RyHighlight& highlight)
      : highlight_(highlight), format_(format) {}

  RyFormat& getRyFormat() { return format_; }
  const RyFormat& getRyFormat() const { return format_; }
  RyHighlight& getHighlight() { return highlight_; }
  const RyHighlight& getHighlight() const { return highlight_; }
  GfFormat* getGfFormat() const { return format_.getGfFormat(); }
  GfHighlight* getGfHighlight() const { return highlight_.getGfHighlight(); }

  // Both reach format and highlight too. Their references are found through this one.
  void setName(TextView name) override;
  void setIDString(TextView id) override;

 private:
  std::vector<OwnedPart> parts(TextView section) override;

  RyHighlight highlight_;
  RyFormat format_;
};

// The looks that the rows of a table have needed so far: one for each status.
class RyAppearanceMap {
 public:
  RyAppearance* find(const NodeStatus& status) const;  // null when there is none yet
  RyAppearance& add(NodeStatus status, std::unique_ptr<RyAppearance> appearance);
  std::size_t size() const { return appearances_.size(); }
  void clear() { appearances_.clear(); }
  // Of the formats: those that were made for data which no row has any more.
  void releaseUnusedCopies();

  void forEach(const auto& visit) const {
    for (const auto& [status, appearance] : appearances_) visit(status, *appearance);
  }

 private:
  std::unordered_map<NodeStatus, std::unique_ptr<RyAppearance>, NodeStatus::Hash> appearances_;
};

}  // namespace app
