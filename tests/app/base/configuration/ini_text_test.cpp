/*
 * Puts small INI texts through IniText and compares what toText() gives back, which shows what is
 * understood, what is merely kept and what is dropped. Tests that expect no complaint go mostly
 * through parsed(); those about complaints look at the result of parse() themselves. The last
 * tests take toStoredValue and fromStoredValue as a pair, finally by way of a written and reparsed
 * text.
 */
#include "app/base/configuration/ini_text.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using Texts = std::vector<Text>;

// A complaint fails the test but doesn't end it, so the caller still gets the parsed text.
IniText parsed(TextView text) {
  IniText ini;
  EXPECT_EQ(ini.parse(text), IniText::Unread());
  return ini;
}

TEST(IniText, KeepsWhatItNeedNotUnderstand) {
  IniText ini;
  const IniText::Unread unread = ini.parse(
      u"junk=1\n\n[Settings]\n;note\nDateOutputFormat = x\nA=1\n\nno equals\n[settings]\nB=2  \n"
      u"[x[y]]\nK=\"q\"\n=z");
  // The second heading differs only in case and is reported in its own spelling. Neither junk=1,
  // which stands above any heading, nor the line without an equals sign is reported.
  EXPECT_EQ(unread.sections, Texts{u"settings"});
  EXPECT_EQ(unread.lines, Texts{u"[Settings] DateOutputFormat = x"});
  // Blank lines aren't kept where they stood: here one goes above each heading but the first.
  // [x[y]] loses its inner brackets, and B=2 its trailing spaces.
  EXPECT_EQ(ini.toText(),
            u"[Settings]\n;note\nDateOutputFormat = x\nA=1\nno equals\n\n[settings]\nB=2\n\n[xy]\n"
            u"K=\"q\"\n=z\n");

  const IniSection* settings = ini.findSection(u"SETTINGS");
  ASSERT_TRUE(settings);
  EXPECT_TRUE(settings->find(u"a"));
  // B stands only in the second section of that name, while findSection gives the first.
  for (const TextView absent : {u"DateOutputFormat", u"B", u"", u";note"}) {
    EXPECT_FALSE(settings->find(absent)) << toUtf8(absent);
  }
  EXPECT_EQ(ini.toText(*ini.findSection(u"xy")), u"\n[xy]\nK=\"q\"\n=z\n");
}

TEST(IniText, TellsOfLinesThatAMergeHasLeft) {
  IniText ini;
  const TextView section =
      u"K=1\n<<<<<<< mine\nL=2\n=======\nl=3\nL=2\n>>>>>>> other=1\n======== no marker\nK =4\n"
      u"#K = 5\n";
  // A repeated key counts only if its value differs: the second L=2 passes, l=3 is reported. Eight
  // equals signs are no marker, and a line with # may have spaces around its equals sign.
  EXPECT_EQ(ini.parse(u"<<<<<<<\n[a]\n" + Text(section) + u"[b]\nK=5\n").lines,
            (Texts{u"<<<<<<<", u"[a] <<<<<<< mine", u"[a] =======", u"[a] l=3",
                   u"[a] >>>>>>> other=1", u"[a] K =4"}));
  EXPECT_EQ(ini.findSection(u"a")->find(u"L")->value, u"2");
  EXPECT_EQ(ini.toText(), u"[a]\n" + Text(section) + u"\n[b]\nK=5\n") << "and keeps them";
}

TEST(IniText, ACommentStandsInItsSectionOrAboveIt) {
  IniText ini =
      parsed(u"; lost\n[a]\n; in a\nK=1\n; still in a\n\n; above b\n; twice\n[b]\n; in b");
  const TextView text = u"[a]\n; in a\nK=1\n; still in a\n\n; above b\n; twice\n[b]\n; in b\n";
  EXPECT_EQ(ini.toText(), text);
  EXPECT_EQ(parsed(text).toText(), text);
  ini.findSection(u"a")->set(u"L", u"2");
  // An empty name removes the section with all that stands in it, L=2 included. The comments above
  // [b] go along to [c], so they belong to the heading below them.
  ini.moveSections([](const Text& name) {
    return std::optional(IniText::Move{name == u"a" ? Text() : Text(u"c"), 1});
  });
  EXPECT_EQ(ini.toText(), u"; above b\n; twice\n[c]\n; in b\n");
}

TEST(IniText, AHeadingBetweenBlankLinesGoesWithTheSectionBelow) {
  IniText ini = parsed(u"[a]\nK=1\n\n; free\n\nL=2\n\n; heading\n\n; more\n\n[b]\n\n; last\n\n");
  // The new key must follow L=2, the last key, and not the comments further down, which already
  // belong to [b].
  ini.findSection(u"a")->set(u"M", u"3");
  EXPECT_EQ(ini.toText(), u"[a]\nK=1\n; free\nL=2\nM=3\n\n; heading\n; more\n[b]\n; last\n");
}

TEST(IniText, LinesEndInLineFeedsReturnsOrBoth) {
  for (const TextView end : {u"\n", u"\r", u"\r\n"}) {
    EXPECT_EQ(parsed(replaceAll(u"[a]\nK=1\n; above b\n[b]\n", u"\n", end)).toText(),
              u"[a]\nK=1\n\n; above b\n[b]\n");
  }
}

TEST(IniText, ChangesKeysInPlace) {
  IniText ini = parsed(u"[a]\nK=1\nL=2\n");
  IniSection& section = *ini.findSection(u"A");
  EXPECT_FALSE(section.set(u"k", u"1"));
  EXPECT_TRUE(section.set(u"k", u"3"));
  EXPECT_TRUE(section.set(u"M", u"4"));
  // This second L goes in past set(), so that a single erase has two entries to remove.
  section.entries.push_back({u"L", u"again"});
  EXPECT_TRUE(section.erase(u"l"));
  EXPECT_FALSE(section.erase(u"l"));
  EXPECT_EQ(ini.toText(), u"[a]\nK=3\nM=4\n");
}

TEST(IniText, DeletesEverySectionOfAName) {
  IniText ini;
  ini.parse(u"[a]\nx=1\n[b]\n[A]\nx=2\n");
  EXPECT_TRUE(ini.deleteSection(u"A"));
  EXPECT_FALSE(ini.deleteSection(u"a"));
  EXPECT_EQ(ini.toText(), u"[b]\n");
  EXPECT_EQ(ini.addSection(u"a").entries.size(), 0u);
  EXPECT_TRUE(ini.findSection(u"a"));
}

TEST(IniText, RenamesTheFirstSectionOfAName) {
  IniText ini;
  ini.parse(u"[old]\nx=1\n[OLD]\nx=2\n[taken]\n");
  // Names are compared without case, so [taken] already blocks Taken.
  EXPECT_FALSE(ini.renameSection(u"old", u"Taken"));
  EXPECT_FALSE(ini.renameSection(u"none", u"new"));
  EXPECT_TRUE(ini.renameSection(u"old", u"new"));
  EXPECT_EQ(ini.findSection(u"new")->find(u"x")->value, u"1");
  EXPECT_EQ(ini.findSection(u"old")->find(u"x")->value, u"2");
}

TEST(IniText, KnowsAMisspeltKey) {
  // One letter added, missing, replaced or swapped with its neighbour is a slip. Hgieht has two
  // wrong letters, and keys that differ in a digit, such as Field1 and Field2, are different keys.
  const struct {
    TextView key, meant;
    bool result;
  } cases[] = {
      {u"backgroundcolour", u"BackgroundColor", true},
      {u"Heigth", u"Height", true},
      {u"Hight", u"Height", true},
      {u"Widtj", u"Width", true},
      {u"Hgieht", u"Height", false},
      {u"Field2", u"Field1", false},
      {u"Field", u"Field1", false},
      {u"Colour", u"LineColor", false},
      {u"#Height", u"Height", false},
      {u"Height ", u"Height", false},
  };
  for (const auto& c : cases) EXPECT_EQ(isMisspelt(c.key, c.meant), c.result) << toUtf8(c.key);
}

TEST(StoredValue, ComesBackAsItWas) {
  // Outer quotes are added where reading would lose something: "one" would come back as one, and x
  // with a trailing space would lose that space. A leading space needs none.
  const struct {
    TextView value;
    TextView stored;
  } cases[] = {
      {u"one", u"one"},
      {u"x ", u"\"x \""},
      {u" x", u" x"},
      {u"\"one\"", u"\"\"one\"\""},
      {u"\"", u"\""},
      {u"\"\"", u"\"\"\"\""},
      {u"\"A, x\",mid,\"B, y\"", u"\"A, x\",mid,\"B, y\""},
      {u"\"A, x\",\"B, y\"", u"\"A, x\",\"B, y\""},
      {u"\"A, x\"", u"\"\"A, x\"\""},
      {u"\",\"", u"\"\",\"\""},
      {u"a\",\"b ", u"\"a\",\"b \""},
      {u"\"a\",\"b \"", u"\"\"a\",\"b \"\""},
      {u"\"a\",\"\"", u"\"\"a\",\"\"\""},
      {u"\"a\"b\",\"c\"", u"\"\"a\"b\",\"c\"\""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(toStoredValue(c.value), c.stored);
    EXPECT_EQ(fromStoredValue(c.stored), c.value);
  }
  EXPECT_EQ(fromStoredValue(u"\"one\""), u"one") << "as older files have it";
  // A real line feed would end the line in the file, yet it must stay distinct from a typed
  // backslash and n.
  for (const TextView format : {u"MM\nYYYY", u"MM\\nYYYY", u"YYYY\n", u"\n"}) {
    const Text stored = toStoredValue(format, u"DateOutputFormat");
    EXPECT_EQ(stored.find(u'\n'), stored.npos);
    EXPECT_EQ(fromStoredValue(stored, u"DateOutputFormat"), format);
  }
}

// Whatever the quotes: all texts of these five characters, up to a length of six.
TEST(StoredValue, NeverDependsOnWhereTheQuotesStand) {
  constexpr TextView kCharacters = u"\", [\n";
  // The digits of number to base 5 choose the characters: with length 2, number 7 gives digits 2
  // and 1, a space and then a comma.
  for (int length = 0, count = 1; length <= 6; ++length, count *= 5) {
    for (int number = 0; number < count; ++number) {
      Text value;
      for (int i = 0, rest = number; i < length; ++i, rest /= 5) value += kCharacters[rest % 5];
      IniText ini;
      ini.addSection(u"s").set(u"K", toStoredValue(value));
      const IniText again = parsed(ini.toText());
      ASSERT_EQ(again.sections().size(), 1u);
      // Without a key name, a line feed is stored as a backslash and n and stays that way.
      ASSERT_EQ(fromStoredValue(again.findSection(u"s")->find(u"K")->value),
                replaceAll(value, u"\n", u"\\n"))
          << toUtf8(value);
    }
  }
}

}  // namespace
}  // namespace app
