#pragma once

#include "app/appearance/formats/format.h"
#include "app/elements/handler.h"
#include "app/elements/highlight.h"

namespace app {

class RyDataTableHandler;

// Of the format and the appearance that are there without a configuration.
inline constexpr TextView kStandardName = u"Standard";

// A list of formats of one use. One of node, box or line formats is never read as empty.
class RyFormatHandler : public ElementHandler<RyFormat> {
 public:
  RyFormatHandler(const Description& description, const RyInterface* interface,
                  RyGlobalDataHolder* holder = nullptr)
      : ElementHandler(description, holder), interface_(interface) {}

  std::unique_ptr<RyAttribute> newElement() const override;
  // Without a subtype, with the defaults of the list's element type.
  std::unique_ptr<RyAttribute> newElementWithDefaults(TextView name,
                                                      int subType = kNoSubType) const override;
  void applyToChart(RyBarChart& chart) override;
  // The standard format, which new boxes and line grids name.
  bool isNameFixed(TextView name) const override;

 private:
  void beforeReadElements(KlBAIniFile& ini) override;
  bool initializeDefaultElement(RyAttribute& element) override;

  const RyInterface* interface_;
};

// The appearances of nodes. The first one is the standard appearance, which applies to all.
class RyNodeAppearanceHandler : public ElementHandler<RyHighlight> {
 public:
  RyNodeAppearanceHandler(RyGlobalDataHolder& holder, const RyFormatHandler& formats);

  void applyToChart(RyBarChart& chart) override;

 private:
  void beforeReadElements(KlBAIniFile& ini) override;
  void afterReadElements() override;
  void addStandardAppearance();
  void dropUnknownFormat(RyHighlight& appearance) const;

  const RyFormatHandler& formats_;
};

// The formats and appearances of a document that belong to no other element.
class RyFormatsHighlights {
 public:
  RyFormatsHighlights(RyGlobalDataHolder& holder, const RyInterface& interface,
                      const RyDataTableHandler& tables);

  // Link formats are kept by the link appearances that use them.
  void readSettings(KlBAIniFile& ini);
  void writeSettings(KlBAIniFile& ini);

  RyFormatHandler& nodeFormats() { return nodeFormats_; }
  RyNodeAppearanceHandler& nodeAppearances() { return nodeAppearances_; }
  RyFormatHandler& boxFormats() { return boxFormats_; }
  RyFormatHandler& lineFormats() { return lineFormats_; }
  RyFormatHandler& linkFormats() { return linkFormats_; }
  RyHandler* getHandler(ElementType type);  // null for a type that is not here

  const RyInterface& getInterface() const { return interface_; }
  const RyDataTableHandler& getDataTableHandler() const { return tables_; }

 private:
  const RyInterface& interface_;
  const RyDataTableHandler& tables_;
  RyFormatHandler nodeFormats_;
  RyNodeAppearanceHandler nodeAppearances_;
  RyFormatHandler boxFormats_;
  RyFormatHandler lineFormats_;
  RyFormatHandler linkFormats_;
};

}  // namespace app
