#pragma once

namespace ui {

// By which a dialog's help and its title are asked of the application. Each has a row in
// tests/ui/gallery/rows.cpp.
enum class DialogId {
  printPreview = 4096,
  pageSetup = 4097,
  about = 5100,
  generalPage = 5300,
  nodesPage = 5306,
  schedulePage = 5308,
  objectsPage = 5311,
  layoutPage = 5312,
  editDataRecord = 5400,
  borderAreaPage = 5407,
  textPlotBox = 5408,
  editFilter = 5410,
  addElement = 5414,
  copyElement = 5415,
  configureMapping = 5431,
  linksPage = 5436,
  section = 5451,
  editMap = 5461,
  layers = 5446,
  editLayer = 5458,
  editDateLine = 5460,
  editBox = 5462,
  filterValueList = 5476,
  pattern = 5481,
  lineType = 5482,
  histogram = 5509,
  curveSource = 5510,
  ribbonType = 5513,
  editTable = 5514,
  editBoxFormat = 5516,
  editLineFormat = 5517,
  editLayerFormat = 5518,
  editTableFormat = 5520,
  editLinkRecord = 5521,
  legend = 5523,
  grouping = 5527,
  elements = 5533,
  editUpdateBehavior = 5537,
  intervals = 5534,
  profilesOfCalendar = 5535,
};

}  // namespace ui
