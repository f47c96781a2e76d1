#pragma once

#include "screens/alliance/AllianceCityShortInfoContext.h"
#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceAchievementData;
class AllianceAppearanceData;
class AllianceGameData;

/// Shows an achievement of an alliance.
class AchieveItemContext : public Context {
    VANTREL_OBJECT(AchieveItemContext)
public:
    struct Params {
        int64_t AllianceId = 0;
        AllianceAchievementTypeId AchievementType{};
        int32_t Level = 0;
        int64_t Value = 0;
    };
    StringProperty Name;
    IntProperty Level, TypeId;
    /// True if the player can collect a personal reward for the achievement.
    BoolProperty HasUserBonus;

    void Set(const UserReadGuard& user, const Params& params);
    /// Shows an achievement in a report in the player's mail. `AllianceId` is 0 if the player has left the alliance
    /// since the report was sent.
    void Set(const Params& params);

    void OnClick();
    void OnApplyBonus() { HasUserBonus.Set(false); }

private:
    Ref<AllianceAchievementPopupState> _popup;
};

/// Shows how many buffs and debuffs are active on an alliance. Also shows how many it has earned in a tournament but
/// not used yet.
class EffectsSimpleContext : public RefreshableContext {
    VANTREL_OBJECT(EffectsSimpleContext)
public:
    BoolProperty HasInfo, IsOwnAlliance, ShowButton;
    IntProperty BuffCount, DebuffCount, AvailableBuffCount, AvailableDebuffCount;
    /// The numbers of active buffs and debuffs, or "-" if there are none.
    StringProperty BuffString, DebuffString;
    /// The time until the earned buffs and debuffs expire, as text. If the alliance hasn't earned any, the time until
    /// the first active one ends. Only shown for the player's own alliance.
    StringProperty Time;

    void Set(const UserReadGuard& user, std::optional<int64_t> allianceId);

    void OpenClanBonuses();
    void OpenEffectsPopup();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override { Set(user, _allianceId); }

private:
    std::optional<int64_t> _allianceId;
};

class AllianceInfoHeaderContext : public Context {
    VANTREL_OBJECT(AllianceInfoHeaderContext)
    StringProperty AllianceName, ShortName;
    /// `RequiredLevel` is the level that players need to join the alliance. It isn't set for the player's own alliance,
    /// because the player has already joined.
    IntProperty RatingPlace, RequiredLevel, CityInfluenceBonus;
    /// The name of the alliance's language. It is shown as text, not as a flag.
    StringProperty CountryFlag;
    StringProperty Influence, Territory, PointsForTerritory, BonusForAchievementsText, InfluenceForAchievements,
        InfluenceByAllianceCity, TacticsEffectsBonuses;
    /// True if the screen can list at least one source of the alliance's influence. New alliances have none yet.
    BoolProperty HasInfluenceSources;
    Child<AllianceEmblemContext> EmblemContext;
    Child<EffectsSimpleContext> Effects;

    /// If `data` is null, shows the player's own alliance.
    void Set(const UserReadGuard& user, const Ref<AllianceGameData>& data, const String& name, int32_t ratingPlace,
             double ratingValue, int64_t allianceId);
};

/// Shows how active the members of the player's alliance are. Also shows the daily reward and warnings about too little
/// activity.
class AllianceMemberActivityContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceMemberActivityContext)
public:
    BoolProperty IsEnabled, HasClaimRewardButton, HasClanShutdownWarning, HasClanLeaderReelectionWarning;
    IntProperty ActivationShutdownPercent, InactiveUserStatusDelayDays;
    Child<CountdownTimerContext> ReelectionLeaderCountdown, ClanShutdownCountdown, NextRewardCountdown;
    Child<AllianceActivityContext> TodayActivity, YesterdayActivity;

    void Set(int64_t allianceId);

    void OnInfoButtonClick();
    void OnClaimRewardButtonClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int64_t _allianceId = 0;
};

/// Shows an overview of an alliance. It can be the player's own alliance or another one.
class AllianceInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceInfoControlContext)
public:
    Child<AllianceInfoHeaderContext> AllianceInfoHeader;
    Child<ContextList<AchieveItemContext>> Achievements;
    Child<AllianceCityShortInfoContext> AllianceCityInfo;
    Child<AllianceMemberActivityContext> AllianceActivity;
    /// Time until the alliance is dissolved by its leader.
    Child<CountdownTimerContext> Deletion;
    StringProperty MembersQuantity, ShowAchButtonText, TowersCount, NoviceInfoText;
    BoolProperty ShowStatistics, ShowDiplomacy, ShowNoviceInfo;
    IntProperty JoinRequestsCount;

    void Set(const UserReadGuard& user, int64_t allianceId, bool canSeeStatistics, bool canSeeDiplomacy);

    /// Switches between all achievements and the best ones.
    void OnAchievementContainerClick();
    void OnInfoOpen();
    void OnMembersOpen();
    void OnStatisticsOpen();
    void OnTowersOpen();
    void OnBuildAllianceCityClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override { _showsAll = _hasRequestedStanding = false; }

private:
    void Show(const UserReadGuard& user);
    void ShowOwn(const UserReadGuard& user);
    void ShowCounts(int32_t members, const List<int64_t>& towerIds);
    void ShowAchievements(const UserReadGuard& user, const Ref<AllianceAchievementData>& data);
    void FillAchievements(const UserReadGuard& user);

    int64_t _allianceId = -1;  // -1 until `Set` is called
    int64_t _visitedId = -1;   // the alliance whose data were requested from the server, or -1
    List<AchieveItemContext::Params> _achievements = List<AchieveItemContext::Params>::New();  // newest types first
    bool _showsAll = false;
    bool _hasRequestedStanding = false;  // true if the rank was already requested since the screen was opened
};

/// Shows the detailed description of an alliance.
class AllianceInfoContext : public FormContext<AllianceFormState> {
    VANTREL_OBJECT(AllianceInfoContext)
public:
    Child<AllianceInfoHeaderContext> AllianceInfoHeader;
    StringProperty Description;
    BoolProperty ShowDescriptionText, Loading;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowDescription(const Ref<AllianceAppearanceData>& appearance);
    void Visit();
};

}
