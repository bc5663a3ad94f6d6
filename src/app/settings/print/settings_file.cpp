#include "app/settings/print/settings_file.h"

#include <optional>
#include <system_error>

#include "app/base/files/file_access.h"
#include "app/base/texts/path_text.h"
#include "app/settings/print/setting_lines.h"
#include "platform/output_file.h"

namespace app {
namespace {

struct DecodedFile {
  Encoding encoding;
  std::string mark;
  Text contents = {};
};

// Nothing when there is no such file; other failures throw FileError.
std::optional<DecodedFile> decodeFile(TextView file) {
  try {
    const std::string bytes = readFile(toPath(file));
    const Encoding encoding = detectEncoding(bytes);
    const std::size_t mark = markLength(bytes, encoding);
    return DecodedFile{encoding, bytes.substr(0, mark), decodeText(bytes.substr(mark), encoding)};
  } catch (const FileError& error) {
    if (error.cause() != FileError::Cause::notFound) throw;
    return {};
  }
}

DecodedFile emptyFile(Encoding encoding) {
  const bool hasMark = encoding != Encoding::ansi && encoding != Encoding::oem;
  return {encoding, hasMark ? encodeText(u"\uFEFF", encoding) : std::string()};
}

}  // namespace

Text readSettingsSection(TextView file, TextView section) {
  try {
    const std::optional<DecodedFile> decoded = decodeFile(file);
    return decoded ? Text(findSettingsSection(decoded->contents, section)) : Text();
  } catch (const FileError&) {
    return {};
  }
}

bool writeSettingsSection(TextView file, TextView section, TextView settings,
                          Encoding encodingOfNewFile) {
  try {
    const DecodedFile former = decodeFile(file).value_or(emptyFile(encodingOfNewFile));
    platform::OutputFile output(toPath(file));
    output.write(former.mark);
    output.write(encodeText(withSettings(former.contents, section, settings), former.encoding));
    output.commit();
    return true;
  } catch (const FileError&) {
    return false;
  } catch (const std::system_error&) {
    return false;
  }
}

}  // namespace app
