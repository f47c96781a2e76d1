#pragma once

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "services/settings/SignInParameters.h"

namespace vantrel {

class SignInResultDto;

// Settings for messages, videos, links, quests and other parts of the client.

/// Settings for asking the player to rate the game.
class RateSettings : public Object {
public:
    RateSettings() = default;
    explicit RateSettings(const SignInParameters& parameters);

    bool Enabled = false;
    int32_t RateLevel = 0;
};

class MessagesSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool ExternalStorageEnabled = Has("external_messages");
};

class VideoSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool CanPlayYoutubeVideo = !Has("disable_youtube_plugin");
    bool UseServerToGetLink = Has("youtube_server_get_link");
    String ServerUrlFormat = GetValue("youtube_plugin_server_url");
};

class AboutSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    String VideoUrl = GetValue("about_android_video_url:");
};

/// The links to the game that players can send to others.
class ShareSettings : public Object {
    VANTREL_OBJECT(ShareSettings)
    static Ref<ShareSettings> Create(const SignInResultDto& result);

    /// Returns the link in the player's language. If there is none, returns the English link or the default one.
    String Link() const;
    /// Returns the link in this language, or null if there is none.
    String GetLink(const String& locale) const;
    bool IsWindowEnabled(int32_t window) const { return _windowsEnabled && _windowsEnabled.Contains(window); }

private:
    String _link;
    Dictionary<String, String> _links;  // by locale in lower case
    List<int32_t> _windowsEnabled;
    String _referralData;  // identifies the player who has sent the link
};

VANTREL_ENUM(GlobalMessageShowModeId, int32_t, ByMessage = 0, OnceADay = 1, AbTest = 2)

class GlobalMessageShowModeSettings : public Object {
    VANTREL_OBJECT(GlobalMessageShowModeSettings)
    GlobalMessageShowModeId Id = GlobalMessageShowModeId::ByMessage;
    bool DisablePromoIfMessageExist = false;
    int32_t MinLevel = 0;
    int32_t DaysAfterRegistration = 0;
};

class PeriodicQuestSettings : public Object {
    VANTREL_OBJECT(PeriodicQuestSettings)
    bool Enabled = false;
    int32_t MinRequiredUserLevel = 0;
    bool BmiQuestCompleteEnabled = false;
    int32_t BalanceVersion = 0;
};

class AchievementSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    /// Returns true if all achievements for invited friends are disabled.
    bool AllViralityAchievementsDisabled() const;
    bool IsDisabledViralityAchievement(int32_t typeId) const { return _disabled && _disabled.Contains(typeId); }

private:
    List<int32_t> _disabled = GetValueJson<List<int32_t>>("disabled_virality_achievements");
};

}
