#pragma once

#include <cstdint>

#include "canvas/canvas.h"

namespace canvas {

// The canvases of files that painters write themselves. Device units are world units, and pages
// have no background. Without a file name nothing is written, and Result::badPath is left.

// EPS files; y grows upwards. Without a file name beginDrawing answers −1.
class KlPostscriptCanvas : public KlCanvas {
  KL_CLASS(383, 383)

 public:
  KlPostscriptCanvas(foundation::KlSystem* system, KlPrinterProperties* properties);

  const foundation::KlString& getFileName() const { return fileName_; }

  void fillBackgroundDv(const AreaDv&) override {}
  void prepareOutput(KlPrinterProperties* properties, SizeWd size) override;
  int beginDrawing() override;

 private:
  foundation::KlString fileName_;
};

// ZMF files.
class KlZmfCanvas : public KlCanvas {
  KL_CLASS(1203, 1203)

 public:
  KlZmfCanvas(foundation::KlSystem* system, KlPrinterProperties* properties);

  const foundation::KlString& getFileName() const { return fileName_; }
  // Two colours of the chart, for the head of the file.
  std::int16_t firstColor = 0;
  std::int16_t secondColor = 0;

  void fillBackgroundDv(const AreaDv&) override {}
  void prepareOutput(KlPrinterProperties* properties, SizeWd size) override;
  int beginDrawing() override;

 private:
  foundation::KlString fileName_;
};

}  // namespace canvas
