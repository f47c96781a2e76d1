/*
 * Reads client settings from the sign-in data and chooses the link that a player shares.
 * ShareSettings is parsed from JSON and then gets the referral data from the sign-in result, which
 * Link() appends later.
 */
#include "model/settings/ClientSettings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AchievementType.h"
#include "model/settings/SignInResultDto.h"

namespace vantrel {

VANTREL_TYPE(ShareSettings, Object,
    FIELD(_link, "l"),
    FIELD(_links, "j"),
    FIELD(_windowsEnabled, "h"))

VANTREL_TYPE(GlobalMessageShowModeSettings, Object,
    FIELD(Id, "i"),
    FIELD(DisablePromoIfMessageExist, "p"),
    FIELD(MinLevel, "l"),
    FIELD(DaysAfterRegistration, "d"))

VANTREL_TYPE(PeriodicQuestSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(MinRequiredUserLevel, "l"),
    FIELD(BmiQuestCompleteEnabled, "b"),
    FIELD(BalanceVersion, "v"))

RateSettings::RateSettings(const SignInParameters& parameters) {
    const String* entry = parameters.Find("min_rate_level");
    if (!entry) return;
    const auto parts = entry->Split(':');
    // "min_rate_level" alone enables rating with level 0, and "min_rate_level:12" enables it with
    // level 12. If the level isn't a number, rating stays disabled.
    Enabled = parts.Count() < 2 || TryParse(parts[1], RateLevel);
}

bool AchievementSettings::AllViralityAchievementsDisabled() const {
    return IsDisabledViralityAchievement(static_cast<int32_t>(AchievementTypeId::FriendsRegistered)) &&
           IsDisabledViralityAchievement(static_cast<int32_t>(AchievementTypeId::FriendsReached15));
}

Ref<ShareSettings> ShareSettings::Create(const SignInResultDto& result) {
    const SignInParameters parameters(result.SignInParameters);
    auto settings = parameters.GetRequiredJson<ShareSettings>("swe:");
    // Callers get an empty object instead of null, without referral data.
    if (!settings) return New<ShareSettings>();
    settings->_referralData = result.ReferralData;
    return settings;
}

/// Also adds referral data, which identifies the player who has sent the link. If no player is signed in, the language
/// and the referral data are left out.
String ShareSettings::Link() const {
    // Without links by language, the default link is returned as it is, with no referral data.
    if (!_links) return _link;
    const bool isSignedIn = AppModel::IsActive();
    // Tries the player's language, then English, then the default link. A missing language gives
    // null, which starts the next attempt.
    String link = isSignedIn ? GetLink(AppModel::ReadUser().GameSettings().LocaleName()) : String();
    if (link.IsNull()) link = GetLink("en-us");
    if (link.IsNull()) link = _link;
    return isSignedIn && !String::IsNullOrEmpty(_referralData) ? link + _referralData : link;
}

String ShareSettings::GetLink(const String& locale) const {
    // Keys are in lower case, so "de-DE" is looked up as "de-de".
    return _links && !locale.IsNull() ? _links.GetValueOrDefault(locale.ToLower()) : String();
}

}
