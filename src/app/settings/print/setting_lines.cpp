#include "app/settings/print/setting_lines.h"

#include <algorithm>
#include <optional>

namespace app {
namespace {

std::vector<TextView> linesOf(TextView text) {
  std::vector<TextView> lines;
  while (!text.empty()) lines.push_back(takeLine(text));
  return lines;
}

std::optional<SettingLine> splitSettingLine(TextView line) {
  const std::size_t sign = line.find(u'=');
  if (sign == line.npos) return {};
  return SettingLine{trim(line.substr(0, sign)), line.substr(sign + 1)};
}

// From the end of the header to the end of the last line that holds a setting.
std::optional<TextView> bodyOfSection(TextView contents, TextView section) {
  const Text header = u'[' + Text(section) + u']';
  std::optional<TextView> body;
  for (const TextView line : linesOf(contents)) {
    const char16_t* const end = line.data() + line.size();
    if (!body) {
      if (equalIgnoringCase(trimRight(line), header)) body = TextView(end, end);
    } else if (line.starts_with(u'[')) {
      break;
    } else if (splitSettingLine(line)) {
      body = TextView(body->data(), end);
    }
  }
  return body;
}

void replacePart(Text& text, TextView whole, TextView part, TextView replacement) {
  text.replace(part.data() - whole.data(), part.size(), replacement);
}

void putSetting(Text& body, const SettingLine& setting, TextView lineEnd) {
  for (const SettingLine& present : splitSettingLines(body)) {
    if (equalIgnoringCase(present.key, setting.key)) {
      return replacePart(body, body, present.value, setting.value);
    }
  }
  body.append(lineEnd).append(setting.key).append(u"=").append(setting.value);
}

}  // namespace

Text settingLine(TextView key, Text value) {
  std::ranges::replace_if(
      value, [](char16_t unit) { return unit == u'\n' || unit == u'\r'; }, u' ');
  return Text(key) + u'=' + value + u'\n';
}

std::vector<SettingLine> splitSettingLines(TextView text) {
  std::vector<SettingLine> settings;
  for (const TextView line : linesOf(text)) {
    if (const std::optional<SettingLine> setting = splitSettingLine(line)) {
      settings.push_back(*setting);
    }
  }
  return settings;
}

TextView findSettingsSection(TextView contents, TextView section) {
  return bodyOfSection(contents, section).value_or(TextView());
}

Text withSettings(TextView contents, TextView section, TextView settings) {
  const TextView lineEnd = contents.find(u'\r') != contents.npos ? u"\r\n" : u"\n";
  const std::optional<TextView> formerBody = bodyOfSection(contents, section);
  Text body(formerBody.value_or(TextView()));
  for (const SettingLine& setting : splitSettingLines(settings)) putSetting(body, setting, lineEnd);

  Text changed(contents);
  if (formerBody) {
    replacePart(changed, contents, *formerBody, body);
  } else {
    if (!changed.empty()) changed += lineEnd;
    changed.append(u"[").append(section).append(u"]").append(body).append(lineEnd);
  }
  return changed;
}

}  // namespace app
