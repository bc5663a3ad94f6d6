/*
 * Checks the exchange of print settings as lines of key and value, both as one text and as a
 * section of a file. Tests push a text in with setSettings and look at what getSettings gives
 * back, so they see values after the rules for ranges and rival keys have been applied. The file
 * tests write with one control and read with another, so equality cannot come from state left in
 * the writer.
 */
#include "app/settings/print/setting_lines.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "app/base/files/file_access.h"
#include "app/base/texts/path_text.h"
#include "app/settings/configured.h"
#include "app/settings/print/print_control.h"

namespace app {
namespace {

// The file is removed before and after each test, so a leftover of an aborted run does no harm.
// The process number in its name keeps test processes that run at the same time apart. The members
// are initialised in the order they are declared: printer needs control, and file needs path.
struct SettingLines : testing::Test {
  SettingLines() { std::filesystem::remove(path); }
  ~SettingLines() override { std::filesystem::remove(path); }

  // Gives "missing" for an absent key, which keeps it distinct from a key with an empty value.
  Text valueOf(TextView key) {
    const Text text = printer.getSettings();
    const std::vector<SettingLine> lines = splitSettingLines(text);
    const auto found = std::ranges::find(lines, key, &SettingLine::key);
    return found == lines.end() ? u"missing" : Text(found->value);
  }

  Configured control;
  RyPrintControl& printer = control.holder.getPrintControl();
  const std::filesystem::path path =
      testing::TempDir() + "print-" + std::to_string(::getpid()) + ".tmp";
  const Text file = fromPath(path);
};

TEST_F(SettingLines, WritesAllKeysInOneOrder) {
  const Text text = printer.getSettings();
  EXPECT_TRUE(text.starts_with(u"ZoomFactor=100.000000\n"));
  EXPECT_TRUE(text.ends_with(u"\nShowAbortDialogOnDirectPrint=\n"));
  EXPECT_EQ(valueOf(u"AbsoluteLeftMargin"), u"1.500000");
  EXPECT_EQ(valueOf(u"PaperSize"), u"9");
}

TEST_F(SettingLines, ReadsLinesByTheirRules) {
  // Keys match regardless of case and of spaces before the equals sign, the first of two equal
  // keys wins, and a line without an equals sign is skipped. CombinedFitToPage=1 overrides
  // FitToPage=1. The zoom is held between 0.01 and 2147483.646. The empty text right after a
  // preview zoom factor shows that nothing carries over from one call to the next, though the
  // cases share a printer.
  const struct {
    TextView text, key, value;
  } cases[] = {
      {u"widthpages  =3\r\nWidthPages=4", u"WidthPages", u"3"},
      {u"WidthPages 3\nHeightPages=2", u"HeightPages", u"2"},
      {u"WidthPages=", u"WidthPages", u"1"},
      {u"TableColumnRange=2-3", u"Table", u"-1"},
      {u"TableColumnRange=2-3\nTable=4", u"TableColumnRange", u"2-3"},
      {u"RepeatTable=1\nPaging=0", u"Paging", u"58"},
      {u"CombinedFitToPage=0", u"FitToPage", u"1"},
      {u"CombinedFitToPage=1\nFitToPage=1", u"FitToPage", u"0"},
      {u"ZoomFactor=0.0001", u"ZoomFactor", u"0.010000"},
      {u"ZoomFactor=1e30", u"ZoomFactor", u"2147483.646000"},
      {u"LeftMargin=2\nAbsoluteLeftMargin=3", u"AbsoluteLeftMargin", u"3.000000"},
      {u"TimeColumnStartDate=30.12.1899;00:00:00;", u"TimeColumnStartDate", u""},
      {u"PreviewZoomFactor=1001", u"PreviewZoomFactor", u"0"},
      {u"", u"PreviewZoomFactor", u""},
      {u"ColorMode=0", u"ColorMode", u"missing"},
  };
  for (const auto& [text, key, value] : cases) {
    printer.setSettings(text);
    EXPECT_EQ(valueOf(key), value) << toUtf8(text);
  }
}

// Each key gets a value of its own, so that two that share an attribute would show.
Text unusualSettings(const Text& usual) {
  // These keys depend on each other or accept only certain values, so they are given by hand. The
  // loop below adds lines for them again, which does no harm because the first line of a key
  // counts.
  Text text =
      u"ZoomFactor=12.345000\nAlignment=21\nFitToPage=0\nCombinedFitToPage=1\nPaging=58\n"
      u"Orientation=2\nPaperSize=8\nPrintPageNumberMode=2\nFoldingMarks=66\nPageFrame=0\n"
      u"TimeColumnStartDate=01.03.2027;08:00:00;\nTimeColumnEndDate=02.07.2027;00:00:00;\n";
  // Counting starts at 2, so that no number can be mistaken for a switch that is on.
  for (int number = 2; const auto& [key, value] : splitSettingLines(usual)) {
    const auto has = [&](TextView part) { return key.find(part) != key.npos; };
    const Text own = toText(number++);
    const bool isNumber = has(u"FontBody") || has(u"FontSize") || has(u"htPages") ||
                          has(u"thPages") || key == u"Table" || key == u"PreviewZoomFactor";
    const bool isText = has(u"erText") || has(u"Name") || has(u"String") || has(u"Format") ||
                        key == u"TableColumnRange";
    // Text values begin with a space and contain a letter outside ASCII and an equals sign, which
    // tests trimming, encoding and splitting together. Whatever is left is taken for a switch and
    // inverted: 1 becomes 0, and anything else becomes 1.
    text += settingLine(key, has(u"Absolute") ? own + u".000000"
                             : isNumber       ? own
                             : isText         ? u" ä=" + own
                                              : toText(value != u"1"));
  }
  return text;
}

TEST_F(SettingLines, SettingsReadBackEqual) {
  const Text given = unusualSettings(printer.getSettings());
  printer.setSettings(given);
  const Text written = printer.getSettings();
  for (const auto& [key, value] : splitSettingLines(written)) {
    const std::vector<SettingLine> lines = splitSettingLines(given);
    // The lookup finds the first line of the key, the one that counts. It relies on the given text
    // having a line for each key that is written.
    EXPECT_EQ(toUtf8(value), toUtf8(std::ranges::find(lines, key, &SettingLine::key)->value))
        << toUtf8(key);
  }

  const std::pair<Encoding, std::string> encodings[] = {{Encoding::ansi, "[ycprint]\n"},
                                                        {Encoding::utf8, "\xEF\xBB\xBF[ycprint]\n"},
                                                        {Encoding::unicode, "\xFF\xFE["}};
  for (const auto& [encoding, start] : encodings) {
    std::filesystem::remove(path);
    printer.settings().encodingOfNewFiles = encoding;
    ASSERT_EQ(printer.pcWriteSettings(file), Result::ok);
    // The second write goes into the existing file, which must keep its encoding although the one
    // for new files is now different. The check of the first bytes follows both writes for that
    // reason.
    printer.settings().encodingOfNewFiles = Encoding::ansi;
    ASSERT_EQ(printer.pcWriteSettings(file, u"Other"), Result::ok);
    EXPECT_TRUE(readFile(path).starts_with(start));
    for (const TextView section : {u"YCPRINT", u"Other"}) {
      RyPrintControl other(control.holder);
      other.pcReadSettings(file, section);
      EXPECT_EQ(toUtf8(other.getSettings()), toUtf8(written));
    }
  }
  // The path leads below a plain file, so it cannot be created and the failure has to be reported.
  EXPECT_EQ(printer.pcWriteSettings(file + u"/below"), Result::deviceFailed);
}

TEST_F(SettingLines, AFileChangesOnlyInTheWrittenKeys) {
  // In the first case B changes in place, with its spelling "b =" kept, and the new C goes after
  // X=9, before the blank line and the comment. Equal keys in other sections stay as they are. BB
  // is not B, nor is [Printer] the section [Print], so the last case gets a new section at the
  // end. Line ends follow those of the file.
  const std::pair<TextView, TextView> cases[] = {
      {u"; top\r\n[A]\r\nB=0\r\n\r\n[print]\r\n; note\r\n\r\nb =old\r\nX=9\r\n\r\n; "
       u"end\r\n[Z]\r\nC=0",
       u"; top\r\n[A]\r\nB=0\r\n\r\n[print]\r\n; note\r\n\r\nb =1\r\nX=9\r\nC=\r\n\r\n; "
       u"end\r\n[Z]\r\nC=0"},
      {u"[Print]", u"[Print]\nB=1\nC="},
      {u"[Print]\nC=3\nBB=\n", u"[Print]\nC=\nBB=\nB=1\n"},
      {u"[Printer]\r\nB=0", u"[Printer]\r\nB=0\r\n[Print]\r\nB=1\r\nC=\r\n"},
  };
  for (const auto& [before, after] : cases) {
    EXPECT_EQ(toUtf8(withSettings(before, u"Print", u"B=1\nC=\n")), toUtf8(after));
  }
}

}  // namespace
}  // namespace app
