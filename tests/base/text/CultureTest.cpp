/*
 * Tests how numbers, dates and names are written, read and sorted for different languages.
 * Culture::Of finds the settings by name, and the formatting, parsing and collation calls then
 * take them as an argument. The expected texts depend on Unicode language data, so one date has
 * two accepted forms.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "base/Exception.h"
#include "base/text/Collation.h"
#include "base/text/Culture.h"
#include "base/text/Format.h"
#include "base/text/Parse.h"

namespace vantrel {
namespace {

TEST(Culture, WritesNumbersDatesAndTimesOfItsLanguage) {
    const struct {
        const char* culture;
        const char* number;
        const char* date;
        const char* shortTime;
        const char* longTime;
        const char* newerDate = nullptr;  // the date with newer versions of the Unicode data
    } cases[] = {
        {"en-US", "1,234,567.5", "3/5/2023", "3:04 PM", "3:04:09 PM"},
        {"ru-RU", "1\u00A0234\u00A0567,5", "05.03.2023", "15:04", "15:04:09"},
        {"de-DE", "1.234.567,5", "05.03.2023", "15:04", "15:04:09"},
        {"fr-FR", "1\u00A0234\u00A0567,5", "05/03/2023", "15:04", "15:04:09"},
        {"es-ES", "1.234.567,5", "5/3/2023", "15:04", "15:04:09"},
        {"it-IT", "1.234.567,5", "05/03/2023", "15:04", "15:04:09"},
        {"pt-PT", "1\u00A0234\u00A0567,5", "05/03/2023", "15:04", "15:04:09"},
        {"zh-CN", "1,234,567.5", "2023/3/5", "15:04", "15:04:09"},
        {"ko-KR", "1,234,567.5", "2023. 3. 5.", "3:04 오후", "3시 04분 09초 오후"},
        {"ja-JP", "1,234,567.5", "2023/03/05", "15:04", "15:04:09"},
        {"el-GR", "1.234.567,5", "5/3/2023", "3:04 μ.μ.", "3:04:09 μ.μ."},
        {"vi-VN", "1.234.567,5", "05/03/2023", "15:04", "15:04:09", "5/3/2023"},
        {"zh-TW", "1,234,567.5", "2023/3/5", "下午3:04", "下午3:04:09"},
        {"ps-AF", "1\u066C234\u066C567\u066B5", "2023/3/5", "15:04", "15:04:09"},
    };
    // Single-digit day and month show whether zeros are added, and an hour after noon tells a
    // 12-hour clock from a 24-hour one.
    const DateTime time(2023, 3, 5, 15, 4, 9);
    for (const auto& c : cases) {
        const auto& culture = Culture::Of(c.culture);
        EXPECT_EQ(culture.Name, c.culture);
        EXPECT_EQ(Format(culture, "{0:N1}", 1234567.5), c.number) << c.culture;
        const auto date = ToString(time, "d", culture);
        // The second form counts only where the table gives one; elsewhere newerDate is null.
        EXPECT_TRUE(date == c.date || (c.newerDate && date == c.newerDate)) << c.culture << ": " << date.View();
        EXPECT_EQ(ToString(time, "t", culture), c.shortTime) << c.culture;
        EXPECT_EQ(ToString(time, "T", culture), c.longTime) << c.culture;
    }
}

TEST(Culture, WritesNamesAndMarksInAnyFormat) {
    const auto& russian = Culture::Of("ru-RU");
    const DateTime time(2023, 5, 9, 1, 2, 3);
    // Russian uses another form of the month beside a day, мая, than alone, май. The slash stands
    // for the date separator of the culture, here a dot.
    EXPECT_EQ(Format(russian, "{0:d MMMM} {0:MMMM} {0:dddd} {0:dd/MM}", time), "9 мая май вторник 09.05");
    // The decimal comma applies even without a format. In 0.0# the last digit is optional, so 0.5
    // gives 0,5.
    EXPECT_EQ(Format(russian, "{0} {1} {2:0.0#} {3}", 1.5, -2.25f, 0.5, 1e-7), "1,5 -2,25 0,5 1E-07");
    EXPECT_EQ(ToString(time, "F", Culture::Of("ko-KR")), "2023년 5월 9일 오전 1시 02분 03초");
    EXPECT_EQ(ToString(time, "D", Culture::Of("es-ES")), "martes, 9 de mayo de 2023");
}

TEST(Culture, IsFoundByAnyNameOfAKnownLanguage) {
    // The addresses are compared, so both spellings must lead to the same object, not just to
    // equal ones.
    EXPECT_EQ(&Culture::Of("pt_BR"), &Culture::Of("pt-BR"));
    EXPECT_EQ(Culture::Of("pt_BR").Language, "pt");
    // A language without a region is accepted and keeps its short name.
    EXPECT_EQ(Culture::Of("ja").Name, "ja");
    for (const char* name : {"", "?", "xx-YY", "english language", "e", "de-DE-"})
        EXPECT_THROW(Culture::Of(name), ArgumentException) << name;
}

TEST(Culture, ReadsNumbersAsThePlayerWritesThem) {
    const struct {
        const char* culture;
        const char* text;
        double value;
    } good[] = {
        {"de-DE", " 1.234,5 ", 1234.5}, {"de-DE", "-0,5", -0.5},   {"ru-RU", "1 234\u00A0567,25", 1234567.25},
        {"en-US", "1,234.5", 1234.5},   {"en-US", "+1.5e3", 1500}, {"en-US", "12", 12},
    };
    // A plain space is accepted between Russian digit groups as well as the no-break space.
    for (const auto& c : good) {
        double value = 0;
        EXPECT_TRUE(TryParse(c.text, value, Culture::Of(c.culture))) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
    double value = 7;
    // In German the comma is the decimal mark and the dot separates groups. So 1,5.5 has a group
    // mark after the decimals, 1,5,5 has two decimal marks, and a space between digits is refused.
    for (const char* text : {"", " ", ",", "1,5.5", "1,5,5", "1 5", "x", "1,5x", "--1", "e5"})
        EXPECT_FALSE(TryParse(text, value, Culture::Of("de-DE"))) << text;
    // Failed reads leave the variable as it was.
    EXPECT_EQ(value, 7);
}

TEST(Collation, OrdersAsTheLanguageDoes) {
    const Collation german(Culture::Of("de-DE"), Collation::Case::Ignore);
    std::vector<std::string> names = {"Zoe", "anna", "Änne", "Bernd", "Anna", "änne2"};
    // Names that differ only in case compare as equal, so the stable sort keeps anna before Anna,
    // as in the input. Sorting by bytes would put Änne after Zoe.
    std::stable_sort(names.begin(), names.end(), [&](auto& a, auto& b) { return german.Compare(a, b) < 0; });
    EXPECT_EQ(names, (std::vector<std::string>{"anna", "Anna", "Änne", "änne2", "Bernd", "Zoe"}));
    EXPECT_EQ(german.Compare("ANNA", "anna"), 0);
    // Ignoring case does not ignore the umlaut.
    EXPECT_NE(german.Compare("Änna", "anna"), 0);
    // Without the second argument, case makes a difference.
    EXPECT_NE(Collation(Culture::Invariant()).Compare("ANNA", "anna"), 0);
}

}
}
