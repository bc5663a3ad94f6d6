/*
 * Extends the chart fixture to documents with arbitrary tables and to data files. Records are
 * reached by table position and are added, updated, removed or changed through the same record
 * classes as the chart's nodes, with results reported as a pointer or a bool. Loading and saving
 * go through one data file in a scratch folder that lasts as long as the fixture.
 */
#include "support/app/data_fixture.h"

#include <stdexcept>

#include "../../scratch_folder.h"
#include "app/base/texts/path_text.h"
#include "app/data/interface.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"

namespace support {

using namespace app;

// The parameters follow the section's heading directly, which is why further sections may come
// after them. The joined texts are temporaries that live until the base constructor returns; the
// views in Texts point into them.
DataFixture::DataFixture(TextView definition, TextView parameters)
    : ChartFixture(Texts{.changes = u"[Parameter]\n" + Text(parameters),
                         .definition = u"CSV;Test;1.0;ANSI\n" + Text(definition),
                         .configuration = u"[Settings]\nErrorHandler=1"}),
      folder_(std::make_unique<ScratchFolder>()) {
  view.extendedDataTables = project().getInterface().hasExtendedDataTables();
}

// Defined here because the header merely declares ScratchFolder, and unique_ptr needs the complete
// type to delete it.
DataFixture::~DataFixture() = default;

const std::filesystem::path& DataFixture::folder() const { return folder_->path(); }

RyDataRecordCollection& DataFixture::records(int table) const {
  return *tables().getDataTableByIndex(table)->getDataRecordCollection();
}

RyNode& DataFixture::record(int table, TextView id) const {
  RyNode* const found = records(table).getDataRecordByIDString(id);
  if (!found) throw std::runtime_error("there is no record " + toUtf8(id));
  return *found;
}

// The interface index is asked of the record's own table; it is not the position that records()
// takes.
FieldValues DataFixture::valuesOf(const RyNode& record) const {
  return project().getInterface().copyDataContainerToOCXData(
      record.getDataTable().getInterfaceTableIndex(), record);
}

// Begins a loading phase that the caller has to end with endLoading(). An accepted record is also
// entered in the logic module's table of inserted records; a refused one gives null.
RyNode* DataFixture::add(int table, const RecordValue& value) {
  project().beginLoading();
  RyNode* const record = records(table).insertDataRecord(value);
  if (record) project().getLogicModule().AddRecordToInsertedRecordTable(*record);
  return record;
}

// Asks the writer for the record alone, where updateNode() asks for its chart object.
bool DataFixture::update(int table, const RecordValue& value) {
  return RecordWriter(chart())
      .refreshRecord(records(table), value, RecordWriter::Needs::record)
      .done;
}

// False both when no record matches the value and when the deletion is refused.
bool DataFixture::remove(int table, const RecordValue& value) {
  RyNode* const record = RecordWriter(chart()).findRecord(records(table), value);
  return record && RecordWriter(chart()).deleteObjectAtLast(*record);
}

// The field is set in a loose copy, so a value that cannot be converted leaves the record
// untouched. The writer then gets the record and the copy together, the old state beside the new.
bool DataFixture::change(RyNode& record, int field, const FieldValue& value) {
  const std::unique_ptr<RyNode> copy = record.makeLooseCopy();
  const int table = record.getDataTable().getInterfaceTableIndex();
  return project().getInterface().copyOCXDataToDataContainer(table, *copy, field, value) &&
         RecordWriter(chart()).updateObjectAtLast(record, copy.get());
}

std::vector<std::string> DataFixture::links() const {
  std::vector<std::string> links;
  for (const RyLink* const link : project().records().getAllLinks()) {
    links.push_back(toUtf8(link->getPredecessor()->getRecord()->getIDString() + u'>' +
                           link->getSuccessor()->getRecord()->getIDString()));
  }
  return links;
}

bool DataFixture::loadFile(std::string_view bytes) {
  // dataFile() is a full path already; joining it to the folder leaves it as it is, so this is the
  // file that loadData opens.
  folder_->write(toPath(dataFile()), std::string(bytes));
  return project().loadData(dataFile());
}

std::string DataFixture::saveFile() {
  if (!project().OnSaveDocument(dataFile())) throw std::runtime_error("the data are not saved");
  return folder_->read(toPath(dataFile()));
}

}  // namespace support
