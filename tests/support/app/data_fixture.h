#pragma once

#include <string>

#include "app/base/texts/path_text.h"
#include "app/data/data_table_handler.h"
#include "support/app/chart_fixture.h"

class ScratchFolder;

namespace support {

// A document with any definition and a plain chart, and a data file in a folder of its own.
class DataFixture : public ChartFixture {
 public:
  // The definition without its header. The parameters are lines of their section, and other
  // sections may follow them.
  explicit DataFixture(app::TextView definition, app::TextView parameters = {});
  ~DataFixture();

  app::RyDataTableHandler& tables() const { return project().getDataTableHandler(); }
  app::RyDataRecordCollection& records(int table = 0) const;  // by its position
  app::RyNode& record(int table, app::TextView id) const;     // throws when there is none
  app::FieldValues valuesOf(const app::RyNode& record) const;

  // As an application adds, updates and deletes the records of any table.
  app::RyNode* add(int table, const app::RecordValue& value);
  bool update(int table, const app::RecordValue& value);
  bool remove(int table, const app::RecordValue& value);
  // One field, which may be a part of the key.
  bool change(app::RyNode& record, int field, const app::FieldValue& value);

  // Each link as "predecessor>successor", in the order of their records.
  std::vector<std::string> links() const;

  const std::filesystem::path& folder() const;
  app::Text dataFile() const { return app::fromPath(folder() / "data.csv"); }
  bool loadFile(std::string_view bytes);
  std::string saveFile();  // throws when that fails

 private:
  std::unique_ptr<ScratchFolder> folder_;
};

}  // namespace support
