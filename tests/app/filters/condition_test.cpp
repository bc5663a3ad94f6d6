#include <gtest/gtest.h>

#include <map>
#include <random>

#include "app/base/dates/date_time.h"
#include "app/filters/condition_text.h"
#include "app/filters/evaluation.h"
#include "app/filters/literals.h"

namespace app {
namespace {

// Fields 1 and 2 hold texts, 3 and 4 integers, 5 fixed-point numbers, 6 doubles, 7 and 8 dates.
struct SampleCatalog : FieldCatalog {
  FilterType getDataType(int code) const override {
    using enum FilterType;
    constexpr FilterType kTypes[] = {string,     string, string, integer, integer,
                                     fixedPoint, real,   date,   date};
    return code >= 0 && code < std::ssize(kTypes) ? kTypes[code] : none;
  }
  int getCode(AdditionalField field) const override { return encryptYcDCEntry(int(field), 2); }
  int getBaseYear() const override { return 1950; }
};

using Fields = std::map<int, Text>;

struct SampleRecord : FilterSubject {
  explicit SampleRecord(Fields values) : fields(std::move(values)) {}
  TextView getText(int code) const override {
    read.push_back(code);
    return fields.contains(code) ? fields.at(code) : TextView();
  }
  std::int32_t getInteger(int code) const override { return toInt(getText(code)); }
  double getDouble(int code) const override { return std::atof(toUtf8(getText(code)).c_str()); }

  Fields fields;
  mutable std::vector<int> read;
};

CompiledCondition compiled(TextView text) { return compileCondition(text, SampleCatalog()); }
Text rewritten(TextView text) { return makeCondition(compiled(text).values, SampleCatalog()); }

Verdict verdictOf(TextView text, const SampleRecord& record, EvaluationOptions options = {}) {
  const CompiledCondition condition = compiled(text);
  EXPECT_TRUE(condition.valid) << toUtf8(text);
  options.baseYear = SampleCatalog().getBaseYear();
  return evaluate(condition.values, record, options);
}
bool passes(TextView text, Fields fields, EvaluationOptions options = {}) {
  return verdictOf(text, SampleRecord(std::move(fields)), options).passes;
}

TEST(Condition, SelectsRecordsAlsoWhenWrittenAnew) {
  const Text noon = u"01.02.2020;12:00:00;";
  const Text today = KlBADateTime::getDatenowString(u"DD.MM.YYYY;hh:mm:ss;");
  const struct {
    TextView text;
    Fields passing;
    Fields failing;
  } cases[] = {
      {u"[3]=1|[3]=2&[1]=\"a*\"", {{3, u"1"}, {1, u"z"}}, {{3, u"2"}, {1, u"z"}}},
      {u"[3]=1|[3]=2&[1]=\"a*\"", {{3, u"2"}, {1, u"ab"}}, {{3, u"3"}, {1, u"ab"}}},
      {u"[3]>1&<5", {{3, u"4"}}, {{3, u"5"}}},
      {u"[3]--5", {{3, u"-5"}}, {{3, u"-4"}}},
      {u"[3]=\"12\"", {{3, u"12"}}, {{3, u"1"}}},
      {u"[3]+[4]", {{3, u"2"}, {4, u"2"}}, {{3, u"2"}, {4, u"3"}}},
      {u"[3]in{1, [4]}", {{3, u"7"}, {4, u"7"}}, {{3, u"7"}}},
      {u"[3]not_in{1,2}", {{3, u"3"}}, {{3, u"2"}}},
      {u"[]=\"x\"", {{0, u"x  "}}, {{0, u"X"}}},
      {u"[1]<\"Mil\"", {{1, u"Miller"}}, {{1, u"aMil"}}},
      {u"[1]}\"ill\"", {{1, u"Mole"}}, {{1, u"Miller"}}},
      {u"[1]=\"[2]\"", {{1, u"[2]"}}, {}},
      {u"[1]=\"a\\\\b\\\"&|\"", {{1, u"a\\b\"&|"}}, {{1, u"a"}}},
      {u"[1]=\"5\\*\"", {{1, u"5*"}}, {{1, u"55"}}},
      {u"[1]=5&[3]=1", {{1, u"5"}, {3, u"1"}}, {{1, u"5&[3]=1"}}},
      {u"[1]in{\"a,b\",\"c}\"}", {{1, u"c}"}}, {{1, u"a"}}},
      {u"[1]<I10", {{1, u"9"}}, {{1, u"100"}}},
      {u"[3]<A\"1\"", {{3, u"19"}}, {{3, u"0"}}},
      {u"[3]=A \"?\"", {{3, u"7"}}, {{3, u"77"}}},
      {u"[5]in{-1.50}", {{5, u"-1.50"}}, {{5, u"-1.49"}}},
      {u"[5]=200000.01", {{5, u"200000,01"}}, {{5, u"200000.02"}}},
      {u"[5]<-0.05", {{5, u"-0.1"}}, {{5, u"0"}}},
      {u"[6]>0.1234567", {{6, u"0.1234568"}}, {{6, u"0.1234567"}}},
      {u"[6]<1e-30", {{6, u"1e-31"}}, {{6, u"1e-30"}}},
      {u"[7]+01.02.2020&[3]=1", {{7, noon}, {3, u"1"}}, {{7, noon}}},
      {u"[7]=01.02.2020&[8]>01.02.2020;11:00:00;^DD.MM.YYYY;hh:mm$",
       {{7, noon}, {8, noon}},
       {{7, noon}}},
      {u"[7]=010220", {{7, u"01.02.2020;00:00:00;"}}, {{7, u"01.02.2020;00:01:00;"}}},
      {u"[7]=[8]^DD.MM.YYYY$", {{7, noon}, {8, u"01.02.2020"}}, {{7, noon}}},
      {u"[7]#[8]", {{7, noon}, {8, u"01.02.2020"}}, {}},
      {u"[7]=0^DD.MM.YYYY$", {}, {{7, noon}}},
      {u"[7]in{01.01.2020,01.02.2020}", {{7, noon}}, {}},
      {u"[7]+TODAY", {{7, today}}, {{7, noon}}},
      {u"[7]<\"TODAY\"", {{7, noon}}, {{7, today}}},
      {u"NODE_READONLY=1", {{20018, u"1"}}, {}},
      {u"[3] = 5|[4]=1", {{4, u"1"}}, {{3, u"5"}}},
      {u"[3] < 5|[99]in{1}|<FILTER>'a|b'=1|[3]in{}|[4]=1", {{4, u"1"}}, {}},
  };
  for (const auto& c : cases) {
    for (const Text& text : {Text(c.text), rewritten(c.text)}) {
      EXPECT_TRUE(passes(text, c.passing)) << toUtf8(text);
      EXPECT_FALSE(passes(text, c.failing)) << toUtf8(text);
    }
  }
}

TEST(Condition, IsWrittenInOneForm) {
  const std::pair<TextView, TextView> cases[] = {
      {u"[3]~5", u"[3]=5"},
      {u"GRPLVL=2", u"SB_GRPLVL=2"},
      {u"[20002]=1", u"BAR_GROUP_NODES_OVERLAID=1"},
      {u"[1]+A\"?\"", u"[1]=INPUTBOX"},
      {u"[5]=1,5|[6]=2", u"[5]=1.50|[6]=2.000000"},
      {u"[7]+01.02.2020", u"[7]+01.02.2020;00:00:00;^DD.MM.YYYY$"},
      {u"[7]<[8]", u"[7]<[8]^DD.MM.YYYY;hh:mm$"},
      {u"[1]>D[7]", u"[1]>D[7]^DD.MM.YYYY;hh:mm$"},
      {u"[6]~1", u"[6]<invalid_operator>1.000000"},
  };
  for (const auto& [text, written] : cases) EXPECT_EQ(toUtf8(rewritten(text)), toUtf8(written));
}

TEST(Condition, FaultyTextsAreInvalid) {
  for (const TextView text : {u"[3]=5&", u"[3", u"[-3]=1", u"[1]=x", u"[1]=x&[3]=1",
                              u"[99999999999]=1", u"=1", u"[3]=", u"TODAY=1", u"<FILTER>'a=1",
                              u"[7]=TODAY^DD&[7]=TODAY^DD$", u"[5]=1.234", u"[3]=5x", u"[3]in{1"}) {
    EXPECT_FALSE(compiled(text).valid) << toUtf8(text);
  }
}

TEST(Condition, ReadsOnlyTheFieldsThatDecide) {
  const SampleRecord record({{1, u"1"}});
  EXPECT_TRUE(verdictOf(u"[0]=1&[3]=1|[1]=1|[4]=1", record).passes);
  EXPECT_EQ(record.read, (std::vector{0, 1}));
}

TEST(Condition, MindsCaseLevelAndMissingDates) {
  EXPECT_TRUE(passes(u"[1]=\"mü*\"", {{1, u"MÜller"}}, {.ignoresCase = true}));
  EXPECT_TRUE(passes(u"SB_GRPLVL=2", {}, {.level = 1}));
  EXPECT_FALSE(passes(u"SB_GRPLVL=2", {}, {.level = 0}));

  const Verdict both = verdictOf(u"[7]-[8]", SampleRecord({}));
  EXPECT_TRUE(both.passes);
  EXPECT_EQ(both.missingDates, MissingDates::both);
  const Verdict one = verdictOf(u"[7]-[8]", SampleRecord({{8, u"01.02.2020"}}));
  EXPECT_FALSE(one.passes);
  EXPECT_EQ(one.missingDates, MissingDates::one);
}

TEST(Condition, OperatorsKeepTheirCodes) {
  for (int code = 1; code <= 42; ++code) {
    const CompOp op = CompOp::fromCode(code);
    EXPECT_EQ(CompOp::fromText(op.text(), op.type).code(), code);
  }
  EXPECT_EQ(CompOp::fromText(u"not_in", FilterType::fixedPoint).code(), 24);
  EXPECT_EQ(CompOp::fromText(u"{", FilterType::date).code(), 25);
  EXPECT_EQ(CompOp::fromText(u"<", FilterType::filter).code(), 0);
  EXPECT_EQ(CompOp::fromCode(43).code(), 0);
}

TEST(Condition, AnOperandFollowsItsOperatorIntoAListAndBack) {
  const Operand date = compiled(u"[7]=010220").values.subconditions[0].operand;
  Operand operand = date;
  adaptToOperator(operand, {FilterType::date, Comparison::in});
  EXPECT_EQ(std::get<OperandList>(operand).items.size(), 1u);
  EXPECT_TRUE(isDateWithHourAndMin(operand));
  adaptToOperator(operand, {FilterType::date, Comparison::less});
  EXPECT_EQ(operand, date);
}

TEST(Condition, RandomTextsMeanTheSameWhenWrittenAnew) {
  const std::vector<std::vector<TextView>> parts = {
      {u"[1]", u"[3]", u"[5]", u"[6]", u"[7]", u"[99]", u"GRPLVL", u"<FILTER>'", u""},
      {u"=", u"#", u"<", u"-", u"+", u"{", u"~", u"in", u"not_in", u" "},
      {u"", u"", u"", u"A", u"D", u"I", u"F", u"\"", u"{", u"{\""},
      {u"1", u"-2", u"1.5", u"\"1*\"", u"[3]", u"[7]", u"01.02.2020", u"TODAY", u"{1,[4]}", u"\\"},
      {u"", u"", u"", u"", u"^", u"^hh:mm$", u"]", u"}", u"\"", u"'", u","},
      {u"&", u"|"}};
  const Fields records[] = {
      {}, {{1, u"1"}, {3, u"1"}, {4, u"1"}, {5, u"1.5"}, {6, u"-2"}, {7, u"01.02.2020;08:00:00;"}}};
  std::mt19937 random(7);
  int valid = 0;
  for (int run = 0; run < 20000; ++run) {
    Text text;
    for (std::size_t i = 0, length = run % 2 ? 5 : 11; i < length; ++i) {
      const auto& choice = parts[i % parts.size()];
      text += choice[random() % choice.size()];
    }
    if (!compiled(text).valid) continue;
    ++valid;
    for (const Fields& record : records) {
      ASSERT_EQ(passes(text, record), passes(rewritten(text), record))
          << toUtf8(text) << " became " << toUtf8(rewritten(text));
    }
  }
  EXPECT_GT(valid, 1000);
}

}  // namespace
}  // namespace app
