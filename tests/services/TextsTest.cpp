/*
 * Checks the texts that a player sees: translations, times, numbers, hidden words, names and
 * messages. Translations are parsed from lines of key and text into a localizer, which is then
 * installed as the global one. The formatting of times and numbers reads this global localizer, so
 * those tests choose a language first. Word filters and name rules work on whole characters and
 * not on bytes, which is why many examples have letters outside ASCII.
 */
#include "services/ServicesFixture.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizerWrapper.h"
#include "services/text/PlayerTexts.h"
#include "services/text/ProfanityFilter.h"
#include "services/text/ProfanityManager.h"
#include "services/text/StringResourcesManager.h"
#include "system/FileAccess.h"

namespace vantrel {
namespace {

class TextsTest : public ServicesFixture {
protected:
    // Makes a localizer for this culture and installs it for all later calls. It is initialized
    // first, so no call can find it half ready. The fixture removes it after the test.
    static Ref<LocalizerWrapper> Speak(const char* culture) {
        const auto localizer = New<LocalizerWrapper>(Culture::Of(culture));
        localizer->Init(Culture::Of(culture).Language);
        Localizer::Init(localizer);
        return localizer;
    }
};

TEST_F(TextsTest, AreReadFromLinesOfKeyAndText) {
    // Spaces around key and text are cut off. Lines without a key or without = are skipped, and so
    // is "g=", but "m=" followed by spaces gives an empty text. The // marks a comment only at the
    // very start of a line, so " //e=f" is a normal entry.
    const auto texts =
        LocalizerWrapper::Parse(" a = b \r\n\n//c=d\n //e=f\ng=\n=h\ni\nj==k=l\nm=   \nn=1\\n2\nn=3\\n4");
    // The five keys are a, //e, j, m and n. The later line for n replaces the first one, and its
    // written \n becomes a line break.
    EXPECT_EQ(texts.Count(), 5);
    EXPECT_EQ(texts["a"], "b");
    EXPECT_EQ(texts["//e"], "f");
    EXPECT_EQ(texts["j"], "k=l");
    EXPECT_EQ(texts["m"], "");
    EXPECT_EQ(texts["n"], "3\n4");
}

TEST_F(TextsTest, TellMissingKeysAndWrongFormats) {
    // No localizer is installed yet. The key itself is shown then, and the language doesn't count
    // as English.
    EXPECT_EQ(Localizer::SafeLocalize("key"), "key");
    EXPECT_FALSE(Localizer::IsEnglish());

    const auto english = Speak("en-US");
    english->AppendStrings({{"two", "{0} and {1}"}, {"command_timeString_days", "D"}});
    EXPECT_EQ(english->Localize("two", 1, "x"), "1 and x");
    // The text needs two values but gets one. The result is empty instead of an exception.
    EXPECT_EQ(english->Localize("two", 1), "");
    EXPECT_EQ(english->Localize("command_timeString_days"), "D");
    EXPECT_EQ(english->Localize("no such key"), "");
    // A missing key gives an empty text by default. This policy makes it an exception that names
    // the key.
    english->SetNotFoundPolicy(New<LocalizationPolicyThrowException>());
    try {
        english->Localize("no such key");
        FAIL();
    } catch (const LocalizationKeyNotFound& e) {
        EXPECT_EQ(e.Key(), "no such key");
    }
    EXPECT_THROW(english->Init("xx"), InvalidOperationException);
}

TEST_F(TextsTest, AreEnglishWhereATranslationLacksThem) {
    MakeFolder(folder.Path() + "/Strings");
    WriteFile(folder.Path() + "/Strings/en", "yes=Yes\nno=No", Keeping::Replace);
    WriteFile(folder.Path() + "/Strings/de", "yes=Ja", Keeping::Replace);
    const auto device = New<DeviceData>();
    device->DeviceLocale = "de-DE";
    AppModel::Settings().SetDevice(device);
    // The variable tells Install where the files are. It must be set before the call, and it is
    // removed afterwards because it belongs to the whole process.
    setenv("VANTREL_DATA", folder.Path().CStr(), 1);
    LocalizerWrapper::Install({{"more", "Mehr"}});
    unsetenv("VANTREL_DATA");
    const auto localizer = Localizer::Instance();
    // The German file wins where it has the key, and "no" is filled from the English file. The
    // entry given to Install is there as well.
    EXPECT_EQ(localizer->Localize("yes"), "Ja");
    EXPECT_EQ(localizer->Localize("no"), "No");
    EXPECT_EQ(localizer->Localize("more"), "Mehr");
}

// Reads the real English file. Each error code leads to a key, so a new code without a text fails
// here and not in front of a player.
TEST_F(TextsTest, AreThereForEveryError) {
    const auto english = LocalizerWrapper::Parse(ReadFile("data/Strings/en"));
    auto& resources = AppModel::StringResources();
    resources.Load();
    for (const auto& [code, key] : resources.ErrorCodes) EXPECT_TRUE(english.ContainsKey(key)) << key.CStr();
}

TEST_F(TextsTest, TimesAreWrittenAsThePlayerReadsThem) {
    const auto time = DateTime(2026, 3, 4, 15, 6, 7).WithKind(DateTimeKind::Local);  // the local time of the device
    Speak("de-DE");
    EXPECT_EQ(Localizer::GetLocalDateTimeString(time, false, " "), "04.03.2026 15:06");
    // The last argument formats only the time, so the date stays outside the parentheses.
    EXPECT_EQ(Localizer::GetLocalDateTimeString(time, true, ", ", "({0})"), "04.03.2026, (15:06:07)");
    EXPECT_EQ(Localizer::GetLocalTimeString(time, true, "HH"), "15");
}

TEST_F(TextsTest, LengthsOfTimeHaveAsManyUnitsAsAskedFor) {
    Speak("en-US");
    const auto text = [](double seconds, DateFormatModes mode, const FormatHelper::TimeOptions& options = {}) {
        return FormatHelper::GetDateTimeString(TimeSpan::FromSeconds(seconds), mode, options);
    };
    using enum DateFormatModes;
    constexpr double Day = 86'400;
    EXPECT_EQ(text(90, Full), "1m 30s");
    // Half seconds go to the even number: 59.5 becomes 60 and so 1m, while 58.5 becomes 58.
    EXPECT_EQ(text(59.5, Full), "1m");
    EXPECT_EQ(text(58.5, Full), "58s");
    EXPECT_EQ(text(3600, Full), "1h");
    // Units that are 0 are left out unless they are asked for.
    EXPECT_EQ(text(3600, Full, {.ShowEmptyValues = true}), "1h 0m 0s");
    EXPECT_EQ(text(8 * Day, Full), "1w 1d");
    EXPECT_EQ(text(8 * Day, Full, {.LongNames = true, .IgnoreWeeks = true}), "8 days");
    EXPECT_EQ(text(Day + 7200, Full, {.LongNames = true}), "1 day 2 hours");
    // A single unit is rounded: 29 hours are 1d, but 7:59:59 is 8h and not 7h.
    EXPECT_EQ(text(Day + 5 * 3600, Single), "1d");
    EXPECT_EQ(text(8 * 3600 - 1, Single), "8h");
    EXPECT_EQ(text(3600 - 1, Single), "1h");
    // A length of 0 still shows its seconds. If seconds are excluded, nothing is left and the text
    // is empty.
    EXPECT_EQ(text(0, Full), "0s");
    EXPECT_EQ(text(0, Full, {.IncludeSeconds = false}), "");
    // 3725 seconds are 3600 + 2 * 60 + 5. The first number has no leading zero, the later ones
    // have two digits. Less than a minute and a length of 8 days are written with units in spite
    // of the option.
    EXPECT_EQ(text(3725, Single, {.Colons = true}), "1 : 02 : 05");
    EXPECT_EQ(text(425, Single, {.Colons = true}), "7 : 05");
    EXPECT_EQ(text(45, Single, {.Colons = true}), "45s");
    EXPECT_EQ(text(7500, Full, {.Colons = true, .IncludeSeconds = false}), "2 : 05");
    EXPECT_EQ(text(8 * Day, Full, {.Colons = true}), "1w 1d");
}

TEST_F(TextsTest, LargeNumbersAreShortened) {
    Speak("en-US");
    EXPECT_EQ(FormatHelper::FormatNumber(999, 1000), "999");
    EXPECT_EQ(FormatHelper::FormatNumber(1000, 1000), "1K");
    EXPECT_EQ(FormatHelper::FormatNumber(1250, 1000), "1.2K");
    EXPECT_EQ(FormatHelper::FormatNumber(-1500, 1000), "-1.5K");
    // With this range the second argument counts in units of the next suffix: 2.5 million reaches
    // 1, so M is used. 9.9 million doesn't reach 10 and stays at 9,900K, and 9999 doesn't reach 10
    // thousand.
    EXPECT_EQ(FormatHelper::FormatNumber(2.5e6, 1, FormatRanges::Thousand), "2.5M");
    EXPECT_EQ(FormatHelper::FormatNumber(9999, 10, FormatRanges::Thousand), "9,999");
    EXPECT_EQ(FormatHelper::FormatNumber(9.9e6, 10, FormatRanges::Thousand), "9,900K");
    EXPECT_EQ(FormatHelper::Amount(12004), "12,004");
    EXPECT_EQ(FormatHelper::Amount(123400), "123.4K");
    Speak("de-DE");
    // The decimal sign comes from the current language.
    EXPECT_EQ(FormatHelper::FormatNumber(1500, 1000), "1,5K");
}

TEST_F(TextsTest, ForbiddenWordsAreHidden) {
    // The first list has whole words, the second one beginnings of words, and the third one parts
    // that are hidden anywhere.
    const ProfanityFilter filter({"bad", "badly"}, {"ugl"}, {"ärg", "rgx"});
    for (const auto& [text, censored] : {
             // Digits and signs end a word, letters don't: "2bad4" is hidden, but "bade" is not.
             // Only the matched part gets stars, one for each character. In "ÄRGX" two parts
             // overlap, and together they hide all four letters.
             std::pair("bad", "***"),
             {"Bad.", "***."},
             {"2bad4", "2***4"},
             {"a bad day", "a *** day"},
             {"bade", "bade"},
             {"abad", "abad"},
             {"badlx", "badlx"},
             {"badly", "*****"},
             {"Ugly", "***y"},
             {"xugly", "xugly"},
             {"XÄRGer ärg", "X***er ***"},
             {"ÄRGX", "****"},
             {"fine ☺", "fine ☺"},
             {"𝔟bad bad𝔟", "𝔟*** ***𝔟"},
             {"", ""},
         })
        EXPECT_EQ(filter.Censor(text, '*'), censored) << text;
    EXPECT_EQ(ProfanityFilter(nullptr, nullptr, nullptr).Censor("bad", '*'), "bad");
}

TEST_F(TextsTest, NamesHaveRules) {
    AppModel::StringResources().ProfanityWords = {"bad"};
    EXPECT_TRUE(ProfanityManager::CheckUserName("Ann"));
    // A name needs at least three characters, no space at the start and no special signs. The last
    // one has 16 characters, which is too long for a user but fine for an alliance.
    for (const char* name : {"", " Ann", "An", "Ann#", "Ann№", "bad", "sixteen letters."})
        EXPECT_FALSE(ProfanityManager::CheckUserName(name)) << name;
    EXPECT_TRUE(ProfanityManager::CheckChatName("X"));
    EXPECT_TRUE(ProfanityManager::CheckAllianceName("sixteen letters."));
    EXPECT_TRUE(ProfanityManager::CheckAllianceShortName("A1"));
    for (const char* name : {"As", "a b", "abcd", "ä"})
        EXPECT_FALSE(ProfanityManager::CheckAllianceShortName(name)) << name;
}

TEST_F(TextsTest, WhatOtherPlayersWriteStaysReadable) {
    // The limit counts characters. "Grü" has three of them but four bytes.
    EXPECT_EQ(PlayerTexts::CleanMessage("Grüße", 3), "Grü");
    const std::string lines(30, '\n');
    // With a small limit only the first 20 line breaks stay, and the other 10 become spaces. The
    // length doesn't change.
    EXPECT_EQ(PlayerTexts::CleanMessage(lines, 1000), std::string(20, '\n') + std::string(10, ' '));
    EXPECT_EQ(PlayerTexts::CleanMessage(lines, 10'000), lines) << "Long letters can have many lines";
    EXPECT_TRUE(PlayerTexts::CleanMessage(nullptr, 5).IsNull());
    constexpr const char* Names[][2] = {{"Fort Reyes", "Fort Reyes"},
                                        {"Ann\r\nSystem", "Ann  System"},
                                        {"Żółwie 世界 العربية and many others", "Żółwie 世界 العربية and many o"},
                                        {"★", "★"},
                                        {"\u200b \u3164\u2800\n", "???"},
                                        {"\U000e0041", "???"},
                                        {"", "???"}};
    for (const auto& [name, shown] : Names) EXPECT_EQ(PlayerTexts::CleanName(name), shown) << name;
    // Null stays null, unlike the empty name above.
    EXPECT_TRUE(PlayerTexts::CleanName(nullptr).IsNull());
}

}
}
