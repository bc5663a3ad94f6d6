/*
 * Finds the stretch of a file that holds its definition, then reads it or puts another in its
 * place. findDefinitionLines returns a view into the contents, and withDefinition gets the offset
 * to cut at from that view's pointer. The first line of the stretch decides which of the two
 * readers gets it.
 */
#include "app/data/interface/definition_text.h"

#include "app/base/configuration/ini_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface/csv.h"

namespace app {
namespace {

constexpr TextView kDefinitionSection = u"[Definition]";

void skipComments(GqCSVLineParser& lines) {
  while (!lines.atEnd() && (lines.rest()[0] == u';' || trim(lines.peekLine()).empty()))
    lines.readLine();
}

// The lines of a file that are the place of its definition.
std::optional<TextView> findDefinitionLines(TextView contents) {
  GqCSVLineParser lines(contents);
  skipComments(lines);
  bool found = parseHeader(lines.peekLine()) || isNumberedVersionLine(lines.peekLine());
  while (!found && !lines.atEnd())
    found = lines.readLine().find(kDefinitionSection) != TextView::npos;
  if (!found) return std::nullopt;

  // Comments between the section line and the definition stay outside of the stretch, so a rewrite
  // keeps them.
  skipComments(lines);
  const TextView start = lines.rest();
  const std::optional<CsvHeader> header = parseHeader(lines.peekLine());
  for (CsvRow row; !lines.atEnd() && !lines.peekLine().starts_with(u'[');) {
    // A quoted value may go on with a line that looks like a section.
    if (header && !lines.peekLine().starts_with(u';')) {
      lines.readRow(header->separator, row);
    } else {
      lines.readLine();
    }
  }
  // Both are tails of the same text: with 500 characters from the start on and 120 left over, the
  // definition is the first 380.
  return start.substr(0, start.size() - lines.rest().size());
}

}  // namespace

DefinitionError DefinitionError::inLine(TextView line) {
  return DefinitionError(
      formatText(u"This line is malformed, or the ID in it is taken or too large: %1", {line}));
}

Definition readDefinitionOfFile(TextView contents) {
  if (hasConflictMarkers(contents)) throw DefinitionError(u"A merge of it isn't finished.");
  const std::optional<TextView> text = findDefinitionLines(contents);
  if (!text) throw DefinitionError(u"File does not contain a definition section.");
  return isNumberedVersionLine(*text) ? readNumberedDefinition(*text)
                                      : readGeneratedDefinition(*text);
}

Text withDefinition(TextView contents, const Definition& definition) {
  constexpr TextView kLineEnd = u"\r\n";
  const std::optional<TextView> old = findDefinitionLines(contents);
  const std::size_t start = old ? old->data() - contents.data() : contents.size();

  Text text(contents.substr(0, start));
  if (!text.empty() && !text.ends_with(u'\n')) text += kLineEnd;
  // An empty file gets no section line, since a definition at the top is recognized by its header.
  if (!text.empty() && !old) text.append(kDefinitionSection).append(kLineEnd);
  text += writeDefinitionText(definition, kLineEnd);
  if (old) text += contents.substr(start + old->size());
  return text;
}

}  // namespace app
