#pragma once

#include <functional>
#include <list>
#include <optional>
#include <unordered_map>
#include <vector>

#include "app/base/texts/text.h"

namespace app {

struct IniEntry {
  Text key;  // empty: a comment, or a line without "="
  Text value;
  bool isUsed = false;  // some program has asked for it
};

// Names of sections and keys are compared ignoring case. They are never trimmed: "A =1" isn't "A".
struct IniSection {
  Text name;
  std::vector<IniEntry> entries = {};
  std::vector<Text> commentsAbove = {};  // without a blank line before its name

  const IniEntry* find(TextView key) const;
  IniEntry* find(TextView key);
  bool set(TextView key, TextView value);  // appends a new key; false when nothing changed
  bool erase(TextView key);  // also where it stands again further down, which would count then
};

// A configuration: sections of entries, in the order of the file. It only knows the text, and
// nothing of disks.
class IniText {
 public:
  IniText() = default;
  IniText(IniText&&) = default;

  // What is kept of a text, but never found.
  struct Unread {
    std::vector<Text> sections;  // those whose names were there already
    // Such as "[Layer_3] Width=2" below another width, "[Layer_3] Width = 2", or the "<<<<<<< mine"
    // of a merge.
    std::vector<Text> lines;
    bool operator==(const Unread&) const = default;
  };
  // Appends the sections of a text. Blank lines and lines above the first section go, and so does
  // white space at the ends of lines.
  Unread parse(TextView text);

  bool isEmpty() const { return sections_.empty(); }
  const std::list<IniSection>& sections() const { return sections_; }

  // With "\n" at the ends of lines and a blank line between two sections.
  Text toText() const;
  Text toText(const IniSection& section) const;  // as it stands in the whole text

  IniSection* findSection(TextView name);
  const IniSection* findSection(TextView name) const;
  // Counts the changes after which a section that was found may be gone, or another one be found.
  int getNameChanges() const { return nameChanges_; }
  IniSection& addSection(TextView name);
  bool deleteSection(TextView name);                       // all of that name
  bool renameSection(TextView oldName, TextView newName);  // false when the new name is taken

  // The numbers above `last` that sections such as "Base_7" have, in their order.
  std::vector<int> numbersBehind(TextView baseName, int last) const;

  // What becomes of a section. Without a name it goes.
  struct Move {
    Text name;
    int order = 0;  // among all that move: they share the places that they had
  };
  // Asks for every section that lookups find. A repeated one stays, behind all others: it counts
  // once its name is free.
  void moveSections(const std::function<std::optional<Move>(const Text& name)>& moveOf);

 private:
  void noteName(IniSection& section);

  std::list<IniSection> sections_;
  std::unordered_map<Text, IniSection*, IgnoringCase, IgnoringCase> first_;  // of each name
  // At least the greatest number behind each base name.
  std::unordered_map<Text, int, IgnoringCase, IgnoringCase> greatest_;
  int nameChanges_ = 0;
};

// Whether a merge has left lines such as "<<<<<<< mine", so that both sides stand in the text.
bool hasConflictMarkers(TextView text);

// Whether a key seems to mean another one, such as "BackgroundColour" or "Heigth": it has a letter
// too many or too few, a wrong one, or two in the wrong order. Other digits mean another key.
bool isMisspelt(TextView key, TextView meant);

// "[Settings] BaseYear=now can't be used."
Text unusableSetting(TextView section, TextView key, TextView value);

// Values are stored as they are, with two exceptions: line breaks become "\n", and a value that
// would not come back the same gets a pair of quotes. A list whose first and last items are quoted
// needs none. In the key "DateOutputFormat" that "\n" would be the letter n: there line breaks
// become vertical tabs, and come back.
Text toStoredValue(TextView value, TextView key = {});
Text fromStoredValue(TextView stored, TextView key = {});

}  // namespace app
