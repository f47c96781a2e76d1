#include "screens/alliance/AllianceInfoContexts.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceAchievementData.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceVisitCommands.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/Embassy.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/PlayerTexts.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AchieveItemContext, Context,
    FIELD(Name), FIELD(Level), FIELD(TypeId), FIELD(HasUserBonus), METHOD(OnClick))
VANTREL_TYPE(EffectsSimpleContext, RefreshableContext,
    FIELD(HasInfo), FIELD(IsOwnAlliance), FIELD(ShowButton), FIELD(BuffCount), FIELD(DebuffCount),
    FIELD(AvailableBuffCount), FIELD(AvailableDebuffCount), FIELD(BuffString), FIELD(DebuffString), FIELD(Time),
    METHOD(OpenClanBonuses), METHOD(OpenEffectsPopup))
VANTREL_TYPE(AllianceInfoHeaderContext, Context,
    FIELD(AllianceName), FIELD(ShortName), FIELD(RatingPlace), FIELD(RequiredLevel), FIELD(Influence), FIELD(Territory),
    FIELD(PointsForTerritory), FIELD(BonusForAchievementsText), FIELD(InfluenceForAchievements),
    FIELD(InfluenceByAllianceCity), FIELD(CityInfluenceBonus), FIELD(TacticsEffectsBonuses),
    FIELD(HasInfluenceSources), FIELD(CountryFlag), FIELD(EmblemContext), FIELD(Effects))
VANTREL_TYPE(AllianceMemberActivityContext, RefreshableContext,
    FIELD(IsEnabled), FIELD(HasClaimRewardButton), FIELD(HasClanShutdownWarning), FIELD(HasClanLeaderReelectionWarning),
    FIELD(ActivationShutdownPercent), FIELD(InactiveUserStatusDelayDays), FIELD(ReelectionLeaderCountdown),
    FIELD(ClanShutdownCountdown), FIELD(NextRewardCountdown), FIELD(TodayActivity), FIELD(YesterdayActivity),
    METHOD(OnInfoButtonClick), METHOD(OnClaimRewardButtonClick))
VANTREL_TYPE(AllianceInfoControlContext, RefreshableContext,
    FIELD(Achievements), FIELD(AllianceInfoHeader), FIELD(MembersQuantity), FIELD(ShowAchButtonText),
    FIELD(TowersCount), FIELD(NoviceInfoText), FIELD(ShowStatistics), FIELD(ShowDiplomacy), FIELD(ShowNoviceInfo),
    FIELD(JoinRequestsCount), FIELD(AllianceCityInfo), FIELD(AllianceActivity), FIELD(Deletion),
    METHOD(OnAchievementContainerClick), METHOD(OnInfoOpen), METHOD(OnMembersOpen), METHOD(OnStatisticsOpen),
    METHOD(OnTowersOpen), METHOD(OnBuildAllianceCityClick))
VANTREL_TYPE(AllianceInfoContext, FormContextBase,
    FIELD(AllianceInfoHeader), FIELD(Description), FIELD(ShowDescriptionText), FIELD(Loading))

static Ref<IFormManager> Forms() { return AppViewModel::Forms(); }

/// Mail can contain old reports about achievements. If the player has left the alliance since then, there is no popup.
void AchieveItemContext::Set(const Params& params) {
    const auto type =
        StaticData::Current()->AllianceData->GetAchievementType(static_cast<int32_t>(params.AchievementType));
    const auto level = type ? type->GetLevelInfo(params.Level) : nullptr;
    Name.Set(type ? LocalizedText::TextOf(type->TextName) : "");
    Level.Set(params.Level);
    TypeId.Set(params.AchievementType);
    HasUserBonus.Set(false);
    _popup = nullptr;
    const bool hasLeftAlliance = params.AllianceId == 0;
    if (hasLeftAlliance) return;
    _popup = New<AllianceAchievementPopupState>();
    _popup->AllianceId = params.AllianceId;
    _popup->AchievementTypeId = params.AchievementType;
    _popup->Level = params.Level;
    _popup->Value = params.Value;
    // `Value` is the progress of the alliance, for example the number of won raids. Reports in the mail don't contain
    // it. Then show the number that `level` requires, because the alliance has reached this level.
    if (_popup->Value == 0 && level) _popup->Value = level->Value;
}

/// Shows an achievement of an alliance. If this is the player's own alliance, the player can also collect a personal
/// reward for the levels of the achievement that were reached while the player was a member.
void AchieveItemContext::Set(const UserReadGuard& user, const Params& params) {
    Set(params);
    const bool hasReachedLevel = user.Stats().AllianceAchievements().Any(
        [&](const auto& achievement) { return achievement->TypeId == params.AchievementType; });
    if (!_popup || !hasReachedLevel || !AllianceInfoHelper::IsOwn(user, params.AllianceId)) return;
    // The exact progress of the player's alliance is known, so show it even if it is 0.
    _popup->Value = params.Value;
    // New members can't collect rewards during their trial period. This doesn't apply to the leader.
    _popup->UserCanTakeBonus = user.Alliance().IsAllianceLead() || !user.Alliance().UserIsTrial();
    _popup->ApplyBonusCallback = {this, &AchieveItemContext::OnApplyBonus};
    HasUserBonus.Set(_popup->UserCanTakeBonus &&
                     AllianceAchievementHelper::GetActiveBonus(user, params.AchievementType));
}

void AchieveItemContext::OnClick() {
    if (_popup)
        AppViewModel::Popups()->Open(_popup);
    else
        ShowMessage("popups-allianceAchievementItem-hasLeftFromThisAlliance");
}

void EffectsSimpleContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.Alliance().Tactics().OnChanged);
}

/// Returns true if the client doesn't know the alliance or if the alliance will be dissolved soon.
static bool IsUnknownOrDissolving(const UserReadGuard& user, int64_t allianceId) {
    if (AllianceInfoHelper::IsOwn(user, allianceId)) return user.Alliance().DeletionInProgress();
    const auto note = AppModel::AllianceNotes()[allianceId];
    return !note || note->DeletionTime;
}

/// An alliance earns buffs and debuffs in a tournament, and must use them before they expire. Returns when they expire.
/// If the alliance hasn't earned any, returns when the first effect that is active on it ends, or null if none is
/// active.
static std::optional<DateTime> GetEndOfEffects(const Ref<TacticsEffectsBonuses>& earnedEffects,
                                               const List<Ref<AllianceTacticsEffect>>& activeEffects) {
    if (earnedEffects) return earnedEffects->ExpirationDate;
    if (activeEffects.IsNullOrEmpty()) return std::nullopt;
    return activeEffects.Min(&AllianceTacticsEffect::ToTime);
}

/// Alliances earn buffs for themselves and debuffs for other alliances. Shows how many of both are active on this
/// alliance, and how many it has earned but not used yet. Shows nothing if `allianceId` is null or if the alliance will
/// be dissolved soon.
void EffectsSimpleContext::Set(const UserReadGuard& user, std::optional<int64_t> allianceId) {
    _allianceId = allianceId;
    const auto& tactics = user.Alliance().Tactics();
    const bool isOwn = allianceId && AllianceInfoHelper::IsOwn(user, *allianceId);
    IsOwnAlliance.Set(isOwn);
    if (!allianceId) return void(HasInfo.Set(false));
    const auto effects = tactics.GetActiveEffects(*allianceId);
    const auto earnedEffects = tactics.GetEffectsBonus(*allianceId);
    const bool isHidden = IsUnknownOrDissolving(user, *allianceId);
    const int32_t buffs = tactics.GetActiveEffectsCount(effects, AllianceEffectApplyingType::Buff);
    const int32_t debuffs = tactics.GetActiveEffectsCount(effects, AllianceEffectApplyingType::Debuff);
    HasInfo.Set(buffs + debuffs > 0 && !isHidden);
    BuffCount.Set(buffs);
    DebuffCount.Set(debuffs);
    BuffString.Set(buffs > 0 ? vantrel::ToString(buffs) : "-");
    DebuffString.Set(debuffs > 0 ? vantrel::ToString(debuffs) : "-");
    AvailableBuffCount.Set(earnedEffects ? earnedEffects->BuffsCount : 0);
    AvailableDebuffCount.Set(earnedEffects ? earnedEffects->DebuffsCount : 0);
    // The button opens the screen on which the player gives buffs and debuffs to alliances.
    ShowButton.Set(isOwn && !isHidden && (buffs > 0 || AvailableBuffCount > 0));

    // Only the player's own alliance shows the countdown.
    const auto end = isOwn ? GetEndOfEffects(earnedEffects, effects) : std::nullopt;
    const TimeSpan remainingTime = end ? *end - AppModel::ServerTime().UtcNow() : TimeSpan();
    Time.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::ThreeValues, {.ShowEmptyValues = true}));
}

void EffectsSimpleContext::OpenClanBonuses() { Forms()->Open(FormType::ClanBonusesForm); }

void EffectsSimpleContext::OpenEffectsPopup() {
    if (_allianceId)
        AppViewModel::Popups()->Open(PopupType::AllianceEffectsPopup, New<AllianceFormState>(*_allianceId));
}

struct CityInfluence {
    String ByTechnologies = "";
    int32_t ByLevel = 0;
};

/// Returns the influence that the alliance gets from its city. `ByLevel` is a fixed number for each level of the city.
/// `ByTechnologies` is a text, or "" if there is no such influence. For example, technologies with 5 percent and a
/// territory of 1000 give 50 influence, and the text is "50 (5%)".
static CityInfluence GetCityInfluence(const Ref<const AllianceNote>& alliance, double territory) {
    const auto cityId = GetCityLocationId(alliance);
    const auto city = cityId ? AppModel::LocationNotes()[*cityId] : nullptr;
    const auto& configuration = StaticData::Current()->AllianceCityData;
    // A city can have level 0, but the configuration starts with level 1. So a city with level 0 counts as level 1.
    const auto levelInfo =
        city && city->IsCity() && configuration ? configuration->GetCityLevelInfo(std::max(city->Level(), 1)) : nullptr;
    if (!levelInfo) return {};
    const double percent = city->CityInfo->InfluenceByTechnologies;
    const int32_t influence = ToInt32(percent / 100 * territory);
    return {influence >= 1 ? Format("{0} ({1})", FormatHelper::Amount(influence),
                                    Localized("forms-global-variableWithPercentage", percent))
                           : "",
            levelInfo->StaticInfluenceBonus};
}

/// Shows the name, the territory and the influence of an alliance.
void AllianceInfoHeaderContext::Set(const UserReadGuard& user, const Ref<AllianceGameData>& data, const String& name,
                                    int32_t ratingPlace, double ratingValue, int64_t allianceId) {
    const auto& alliance = user.Alliance();
    const auto appearance = data ? data->AppearanceData : alliance.Appearance();
    const auto achievements = data ? data->AchievementData : alliance.Achievement();
    const bool isOwn = !data;
    double territory = 0;
    if (isOwn)
        territory = alliance.Towers().OccupiedTerritoryPure();
    else if (data->TowerData)
        territory = data->TowerData->OccupiedTerritoryPure;
    if (isOwn)
        CountryFlag.Set(LanguageHelper::LocalizedName(alliance.Membership().Language()));
    else if (data->MembershipData)
        CountryFlag.Set(LanguageHelper::LocalizedName(data->MembershipData->Language));

    Territory.Set(territory > 0 ? AllianceInfoHelper::GetAllianceOccupiedTerritoryString(territory) : "");
    PointsForTerritory.Set(AllianceInfoHelper::GetPointsForTerritoryString(territory));
    BonusForAchievementsText.Set(AllianceInfoHelper::GetBonusForAchievementsString(territory, allianceId));
    InfluenceForAchievements.Set(
        AllianceInfoHelper::GetInfluenceForAchievementsString(achievements ? achievements->Achievements : nullptr));
    const double influence = RoundHalfToEven(ratingValue);
    Influence.Set(FormatHelper::Amount(influence));
    if (const double bonus = AllianceInfoHelper::GetBonusForTacticsEffects(user, allianceId, influence); bonus > 0)
        TacticsEffectsBonuses.SetLocalizedValue("forms-allianceInfo-tacticsEffectsBonuses", bonus);
    else
        TacticsEffectsBonuses.Set("");
    Effects->Set(user, allianceId);

    const auto note = AppModel::AllianceNotes()[allianceId];
    const auto cityInfluence = GetCityInfluence(note, territory);
    InfluenceByAllianceCity.Set(cityInfluence.ByTechnologies);
    CityInfluenceBonus.Set(cityInfluence.ByLevel);
    const auto isSource = [](const String& text) { return !String::IsNullOrEmpty(text); };
    HasInfluenceSources.Set(isSource(PointsForTerritory) || isSource(InfluenceForAchievements) ||
                            isSource(InfluenceByAllianceCity) || isSource(TacticsEffectsBonuses) ||
                            CityInfluenceBonus > 0);
    if (data) {
        const int32_t minimumLevel = StaticData::Current()->AllianceData->MinimumMemberLevel;
        const auto requiredLevel = data->MembershipData ? data->MembershipData->RequiredMemberLevel : std::nullopt;
        RequiredLevel.Set(std::max(requiredLevel.value_or(minimumLevel), minimumLevel));
    }
    String emblem = nullptr;
    if (note)
        emblem = note->Logo;
    else if (appearance)
        emblem = appearance->Logo;
    EmblemContext->Set(emblem, allianceId, note ? note->Name : "");
    EmblemContext->LeadNowhere();  // the page of this alliance is already open
    AllianceName.Set(name);
    ShortName.Set(appearance ? appearance->ShortName : "");
    RatingPlace.Set(ratingPlace + 1);  // the server counts from 0
}

void AllianceMemberActivityContext::Set(int64_t allianceId) {
    _allianceId = allianceId;
    MarkAsDirtyAndResubscribe();
}

void AllianceMemberActivityContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Activity().OnChanged);
}

/// Shows how active the members of the player's alliance are. If they are too inactive, shows when the alliance will be
/// dissolved (`ClanShutdown`) or when the leader will be replaced. Other alliances don't show their activity.
void AllianceMemberActivityContext::Refresh(const UserReadGuard& user) {
    const auto& activity = user.Alliance().Activity();
    const bool isShown = AllianceInfoHelper::IsOwn(user, _allianceId) && activity.IsEnabled();
    IsEnabled.Set(isShown);
    HasClaimRewardButton.Set(isShown && activity.HasActiveAward());
    const auto shutdown = isShown ? activity.GetClanShutdownTime() : std::nullopt;
    const auto reelection = isShown ? activity.GetClanLeaderReelectionTime() : std::nullopt;
    HasClanShutdownWarning.Set(shutdown.has_value());
    HasClanLeaderReelectionWarning.Set(reelection.has_value());
    // From midnight on, players can claim the reward for today's activity.
    const auto nextRewardTime = isShown ? std::optional(user.Normalization().Time().Date().AddDays(1)) : std::nullopt;
    ClanShutdownCountdown->Set(shutdown, DateFormatModes::Short, {.IgnoreWeeks = true});
    NextRewardCountdown->Set(nextRewardTime, DateFormatModes::Short, {.IgnoreWeeks = true});
    ReelectionLeaderCountdown->Set(reelection, DateFormatModes::Short, {.IgnoreWeeks = true});
    const auto& settings = *Features()->AllianceActivity;
    ActivationShutdownPercent.Set(settings.ActivationShutdownPercent);
    InactiveUserStatusDelayDays.Set(settings.InactiveUserStatusDelayDays);
    if (!isShown) return;
    if (const auto today = activity.GetTodayHistory()) TodayActivity->Set(*today);
    const auto yesterday = activity.GetYesterdayHistory();
    // If there is no entry for yesterday, show an empty one. Otherwise the previous entry would stay visible.
    YesterdayActivity->Set(yesterday ? *yesterday : *New<AllianceActivityDayHistory>());
}

void AllianceMemberActivityContext::OnInfoButtonClick() { Forms()->Open(FormType::AllianceActivityRewardForm); }
void AllianceMemberActivityContext::OnClaimRewardButtonClick() {
    AppViewModel::Popups()->Open(PopupType::AllianceActivityRewardPopup);
}

void AllianceInfoControlContext::Set(const UserReadGuard& user, int64_t allianceId, bool canSeeStatistics,
                                     bool canSeeDiplomacy) {
    _allianceId = allianceId;
    ShowStatistics.Set(canSeeStatistics);
    ShowDiplomacy.Set(canSeeDiplomacy);
    MarkAsDirty();
}

void AllianceInfoControlContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().RequestsChanged);
}

/// Shows the alliance. The client knows the player's own alliance. It requests the data of another alliance from the
/// server, but only once.
void AllianceInfoControlContext::Refresh(const UserReadGuard& user) {
    if (_allianceId < 0) return;  // `Set` wasn't called yet
    AllianceActivity->Set(_allianceId);
    if (AllianceInfoHelper::IsOwn(user, _allianceId)) return ShowOwn(user);
    const bool isAlreadyRequested = _visitedId == _allianceId;
    if (isAlreadyRequested) return;
    _visitedId = _allianceId;
    BlockScreenDuring(New<AllianceVisitCmd>(_allianceId))
        ->IfError([self = Ref(this)] { self->_visitedId = -1; })  // try again at the next refresh
        ->IfOk([self = Ref(this), id = _allianceId](const Ref<AllianceVisitCmd>& cmd) {
            const auto& visited = cmd->ResultDto;
            const bool showsOtherAlliance = id != self->_allianceId;
            if (!visited || !visited->GameData || showsOtherAlliance) return;
            const auto user = AppModel::ReadUser();
            const auto& data = *visited->GameData;
            const auto note = AppModel::AllianceNotes()[id];
            self->AllianceInfoHeader->Set(user, visited->GameData, visited->Name, visited->RatingLevelPos,
                                          visited->RatingValue, id);
            self->AllianceCityInfo->Set(GetCityLocationId(note), id);
            self->Deletion->Set(note ? note->DeletionTime : std::nullopt);
            self->ShowAchievements(user, data.AchievementData);
            self->ShowCounts(
                data.MembershipData && data.MembershipData->Members ? data.MembershipData->Members.Count() : 0,
                data.TowerData ? data.TowerData->OccupiedTowerIds : nullptr);
        })
        ->Execute();
}

/// Shows the player's own alliance. Also requests its place in the ranking, because the server doesn't send the place
/// without a request.
void AllianceInfoControlContext::ShowOwn(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (!_hasRequestedStanding) {
        _hasRequestedStanding = true;
        AllianceInfoHelper::FetchStanding(_allianceId, {this, &AllianceInfoControlContext::MarkAsDirty});
    }
    AllianceInfoHeader->Set(user, /*data=*/nullptr, alliance.Name(), alliance.RatingPosition(), alliance.RatingValue(),
                            _allianceId);
    AllianceCityInfo->Set(alliance.City().Id(), _allianceId);
    Deletion->Set(alliance.DeletionInProgress() ? alliance.DeletionTime() : std::nullopt);
    ShowCounts(alliance.Membership().Members().Count(), alliance.Towers().OccupiedTowerIds());
    JoinRequestsCount.Set(AllianceHelper::GetJoinRequestsCount(user));
    ShowNoviceInfo.Set(alliance.UserIsTrial());
    if (ShowNoviceInfo) NoviceInfoText.SetLocalizedValue("forms-embassyForm-noviceInformation");
    ShowAchievements(user, alliance.Achievement());
}

void AllianceInfoControlContext::ShowCounts(int32_t members, const List<int64_t>& towerIds) {
    MembersQuantity.Set(members);
    TowersCount.SetLocalizedValue("forms-embassy-allianceInfo-emitters", towerIds ? towerIds.Count() : 0);
}

/// Lists all types of achievements with the level that the alliance has reached. The newest types come first. Leaves
/// out achievements that the server has switched off.
void AllianceInfoControlContext::ShowAchievements(const UserReadGuard& user, const Ref<AllianceAchievementData>& data) {
    const auto configuration = StaticData::Current()->AllianceData;
    const bool isFutureCityEnabled = Features()->FutureCity->Enabled;
    _achievements = List<AchieveItemContext::Params>::New();
    for (const auto& type : OrEmpty(configuration->AchievementTypes)) {
        if (!type) continue;
        const bool isDisabled =
            OrEmpty(configuration->DisabledAchievementTypes).Contains(static_cast<int32_t>(type->TypeId));
        // The future city is the second part of a player's base. The server can switch it off. The achievements from
        // `FutureTroopsTrained` on are only possible with this city.
        const bool isForFutureCity = type->TypeId >= AllianceAchievementTypeId::FutureTroopsTrained;
        if (isDisabled || (isForFutureCity && !isFutureCityEnabled)) continue;
        const auto reached = OrEmpty(data ? data->Achievements : nullptr).FirstOrDefault([&](const auto& achievement) {
            return achievement->TypeId == type->TypeId;
        });
        _achievements.Add({_allianceId, type->TypeId, reached ? reached->Level : 0, reached ? reached->Value : 0});
    }
    _achievements = _achievements.OrderByDescending(&AchieveItemContext::Params::AchievementType);
    FillAchievements(user);
}

/// Shows the best achievements, or all of them if the player has expanded the list.
void AllianceInfoControlContext::FillAchievements(const UserReadGuard& user) {
    constexpr int32_t BestCount = 5;
    Achievements->Set(user, _showsAll
                                ? _achievements
                                : _achievements.OrderByDescending(&AchieveItemContext::Params::Level).Take(BestCount));
    if (_achievements.Count() <= BestCount) return void(ShowAchButtonText.Set(""));
    ShowAchButtonText.SetLocalizedValue(_showsAll ? "controls-allianceInfoControl-hide"
                                                  : "controls-allianceInfoControl-showAll");
}

void AllianceInfoControlContext::OnAchievementContainerClick() {
    _showsAll = !_showsAll;
    FillAchievements(AppModel::ReadUser());
}

void AllianceInfoControlContext::OnInfoOpen() {
    Forms()->Open(FormType::AllianceInfoForm, New<AllianceFormState>(_allianceId));
}
void AllianceInfoControlContext::OnMembersOpen() { Forms()->Open(New<AllianceMembersState>(_allianceId)); }
void AllianceInfoControlContext::OnStatisticsOpen() { Forms()->Open(FormType::AllianceStatiscticsForm); }
void AllianceInfoControlContext::OnTowersOpen() {
    Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(_allianceId));
}

/// Lets the player choose a place for the alliance's city. If the alliance is too young or too small, explains this.
void AllianceInfoControlContext::OnBuildAllianceCityClick() {
    const auto user = AppModel::ReadUser();
    const auto& alliance = user.Alliance();
    const auto& configuration = StaticData::Current()->AllianceCityData;
    if (!alliance.HasAlliance() || alliance.City().HasAllianceCity() || !alliance.CreationTime() || !configuration)
        return;
    const double age = (AppModel::ServerTime().UtcNow() - *alliance.CreationTime()).TotalDays();
    if (age < configuration->MinimalAllianceAgeDays)
        return AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-embassy-allianceCity-buildAlert",
                                                                 configuration->MinimalAllianceAgeDays,
                                                                 configuration->MemberRequiredCount));
    if (alliance.Membership().Members().Count() < configuration->MemberRequiredCount)
        return AppViewModel::Dialogs()->OpenMessageBox(
            Localized("forms-embassy-allianceCity-memberDeficiency", configuration->MemberRequiredCount));
    AllianceCityPlacesContext::Choose();
}

void AllianceInfoContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-allianceInfoForm-formTitle");
    if (!AllianceInfoHelper::IsOwn(user, NotEmptyState()->AllianceId)) Visit();
}
void AllianceInfoContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

void AllianceInfoContext::Refresh(const UserReadGuard& user) {
    const auto id = NotEmptyState()->AllianceId;
    if (!AllianceInfoHelper::IsOwn(user, id)) return;
    const auto& alliance = user.Alliance();
    AllianceInfoHeader->Set(user, /*data=*/nullptr, alliance.Name(), alliance.RatingPosition(), alliance.RatingValue(),
                            id);
    ShowDescription(alliance.Appearance());
}

void AllianceInfoContext::ShowDescription(const Ref<AllianceAppearanceData>& appearance) {
    // `maxLength` is the limit of the input field of `AllianceSettingsForm`.
    const auto text =
        PlayerTexts::CleanMessage(appearance ? appearance->ExtendedDescription : nullptr, /*maxLength=*/1000);
    Description.Set(text);
    ShowDescriptionText.Set(!String::IsNullOrEmpty(text));
}

/// Requests the description of another alliance. The screen is blocked until the server has answered.
void AllianceInfoContext::Visit() {
    Loading.Set(true);
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    New<AllianceVisitCmd>(NotEmptyState()->AllianceId)
        ->IfFinished([self = Ref(this)] {
            self->Loading.Set(false);
            AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
        })
        ->IfOk([self = Ref(this)](const Ref<AllianceVisitCmd>& cmd) {
            const auto& visited = cmd->ResultDto;
            if (!visited || !visited->GameData) return;
            self->AllianceInfoHeader->Set(AppModel::ReadUser(), visited->GameData, visited->Name,
                                          visited->RatingLevelPos, visited->RatingValue,
                                          self->CurrentState->AllianceId);
            self->ShowDescription(visited->GameData->AppearanceData);
        })
        ->Execute();
}

}
