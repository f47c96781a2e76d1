#include "screens/alliance/AllianceMissionContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceMissionCommands.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AllianceMissionBonusItemContext, Context,
    FIELD(Index), FIELD(Points), FIELD(StepBonusState), FIELD(ChestName), FIELD(Items), FIELD(HasAllianceBonus),
    FIELD(CashCount), FIELD(TechPointsCount))
VANTREL_TYPE(AllianceMissionInfoContext, RefreshableContext,
    FIELD(TextTitle), FIELD(Duration), FIELD(Text), FIELD(BottomButtonText), FIELD(MissionText), FIELD(Picture),
    FIELD(TotalCollected), FIELD(ProgressValue),
    FIELD(MissionCompleted), FIELD(HasReward), FIELD(HasChests), FIELD(ShowBottomInfo), FIELD(HasAllianceBonus),
    FIELD(CashCount), FIELD(TechPointsCount),
    FIELD(StepBonusesList), METHOD(OnClickFirstButton), METHOD(OnComplete))
VANTREL_TYPE(AllianceMissionRatingItemContext, Context,
    FIELD(AvatarContext), FIELD(Name), FIELD(RankName), FIELD(Coords), FIELD(Points), FIELD(Place), FIELD(IsYou))
VANTREL_TYPE(AllianceMissionRatings, RefreshableContext,
    FIELD(SearchString), FIELD(ButtonText), FIELD(MembersDropDown), FIELD(Members), FIELD(NoRatingsYet),
    FIELD(ShowNoSuchUser), FIELD(ShowMyButtonVisibility), METHOD(OnSearch), METHOD(OnShowUser))
VANTREL_TYPE(AllianceMissionContext, FormContextBase, FIELD(Info), FIELD(Ratings), FIELD(Tabs))

using Stats = AllianceMissionStatsType;

/// Returns the last part of the text keys for a mission's task. For example, the key of the introduction to
/// `TroopsKilled` is "forms-allianceMissionForm-introText-killTroops". Returns null for unknown tasks.
static const char* GetTaskName(Stats type) {
    switch (type) {
    case Stats::TroopsTrained: return "trainTroops";
    case Stats::RaidLocationsCompleted: return "completeRaidLocations";
    case Stats::ResourcesRobbed: return "robberResources";
    case Stats::DailyQuestsCompleted: return "completeDailyQuests";
    case Stats::TroopsKilled: return "killTroops";
    case Stats::TowersCaptured: return "captureEmitter";
    default: return nullptr;
    }
}

static const char* GetButtonKey(Stats type) {
    switch (type) {
    case Stats::TroopsTrained: return "forms-allianceMissionForm-goToUnitShopButtonTitle";
    case Stats::RaidLocationsCompleted: return "forms-allianceMissionForm-goToRadarButtonTitle";
    case Stats::DailyQuestsCompleted: return "forms-allianceMissionForm-goToDailyQuestsButtonTitle";
    default: return "forms-allianceMissionForm-goToMapButtonTitle";
    }
}

/// A mission has several steps, and each step has a chest as its reward. Returns the content of this chest, or null if
/// there is none. The first step is 0.
static Ref<const UserPrize> GetStepReward(int32_t step) {
    const auto& data = *StaticData::Current();
    const auto& chestIds = data.AllianceData->MissionItemIdByStep;
    const auto& rewards = data.BlackMarketData->StaticBonusPacks;
    return rewards && chestIds && step < chestIds.Count() ? rewards.GetValueOrDefault(chestIds[step]) : nullptr;
}

/// Shows one step of a mission. When the alliance has enough points for this step, each member gets a chest, and the
/// city of the alliance gets cash and technology points.
void AllianceMissionBonusItemContext::Set(const UserReadGuard& user, const Params& params) {
    Index.Set(params.Index);
    Points.Set(FormatHelper::Amount(params.Points));
    StepBonusState.Set(params.IsReached);
    const auto& data = *StaticData::Current();
    const auto& chestIds = data.AllianceData->MissionItemIdByStep;
    const int32_t chestId = chestIds && params.Index < chestIds.Count() ? chestIds[params.Index] : 0;
    const auto item = data.BlackMarketData->GetType(chestId);
    ChestName.Set(item ? LocalizedText::TextOf(item->Name) : String(""));
    const auto reward = GetStepReward(params.Index);
    // `Items` shows what the player gets. `CashCount` and `TechPointsCount` show what the city gets.
    Items->Set(reward ? TrophyDataFactory::Get(user, reward, {.ExcludeAllianceReward = true})
                      : TrophyDataFactory::Trophies());
    const auto cityShare = reward && user.Alliance().City().HasAllianceCity() ? reward->AllianceResources : nullptr;
    HasAllianceBonus.Set(cityShare != nullptr);
    CashCount.Set(cityShare ? cityShare->Cash : 0);
    TechPointsCount.Set(cityShare ? cityShare->TechPoints : 0);
}

void AllianceMissionInfoContext::Initialize(const UserReadGuard& user) {
    _events.Subscribe(user.Alliance().Missions().OnMissionChanged,
                      [this](const UserReadGuard& user, const Ref<AllianceMission>&) { ReportEnd(user); });
    ReportEnd(user);
}

/// This screen shows the result of a completed mission. Tells the server that the player has seen it (`OutroShown`).
/// Otherwise the client would continue to offer this mission instead of the next one.
void AllianceMissionInfoContext::ReportEnd(const UserReadGuard& user) {
    const auto& missions = user.Alliance().Missions();
    const auto mission = missions.GetAllianceMission(MissionId);
    if (!Enabled() || !mission || mission->MissionState != AllianceMissionState::Completed) return;
    const auto playerState = missions.GetUserAllianceMission(user.Alliance().Id(), MissionId);
    if (playerState && playerState->State != AllianceMissionState::OutroShown)
        New<SetUserAllianceMissionStateCmd>(user.Alliance().Id(), MissionId, AllianceMissionState::OutroShown)
            ->Execute();
}

void AllianceMissionInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Missions().OnChanged);
    Subscriber.Enable(user.Alliance().Missions().OnMissionChanged);
    Subscriber.Enable(user.Alliance().City().OnChanged);  // the city gets a part of the reward
    Subscriber.Enable(user.BlackMarket().ItemsChanged);   // the chests
    Subscriber.EnableOnNormalized(user);
}

/// Shows the task of the mission and the rewards for its steps. After the end of the mission, shows the result instead
/// of the task.
void AllianceMissionInfoContext::Refresh(const UserReadGuard& user) {
    const auto& missions = user.Alliance().Missions();
    const auto mission = missions.GetAllianceMission(MissionId);
    if (!mission) return;
    _type = mission->StatsType;
    Picture.Set(AllianceInfoHelper::GetMissionPicture(_type));
    MissionCompleted.Set(mission->MissionState == AllianceMissionState::Completed);
    HasReward.Set(MissionCompleted && mission->LastCompletedStep > 0);
    HasChests.Set(HasReward && BlackMarketItemsProvider::ItemsCountByCategories(user, Categories::MissionChest) > 0);
    if (MissionCompleted)
        Text.SetLocalizedValue(HasReward ? "forms-allianceMissionForm-textForSuccessfullyCompletedMission"
                                         : "forms-allianceMissionForm-textForUnsuccessfullyCompletedMission");
    const char* task = MissionCompleted ? nullptr : GetTaskName(_type);
    if (task) {
        Text.SetLocalizedValue(Format("forms-allianceMissionForm-introText-{0}", task));
        MissionText.SetLocalizedValue(Format("forms-allianceMissionForm-descriptionText-{0}", task));
    } else {
        MissionText.Set("");
    }
    BottomButtonText.SetLocalizedValue(GetButtonKey(_type));
    // If the mission counts completed daily quests, players who haven't unlocked daily quests can't earn points. A text
    // explains this to them.
    ShowBottomInfo.Set(!MissionCompleted && _type == Stats::DailyQuestsCompleted && !user.Quests().DailyQuestData());
    ShowCityShare(user, *mission);
    ShowSteps(user, *mission);
    RefreshOnNormalized(user);
}

/// Shows how many points the alliance has collected. Each step of the mission requires a certain number of points, so
/// also shows which steps the alliance has reached.
void AllianceMissionInfoContext::ShowSteps(const UserReadGuard& user, const AllianceMission& mission) {
    const auto steps = AllianceMissionWrapper::GetAllianceMissionSteps(mission);
    const double progress = user.Alliance().Missions().GetAllProgress(mission);
    TotalCollected.Set(FormatHelper::Amount(static_cast<double>(ToInt64(progress))));
    auto rows = List<AllianceMissionBonusItemContext::Params>::New();
    if (steps) {
        const auto thresholds = steps.Select([](int32_t points) { return int64_t{points}; });
        ProgressValue.Set(GlobalEventsHelper::GetRangeProgressValue(thresholds, ToInt64(progress)));
        for (int32_t i = 0; i < steps.Count(); ++i) {
            const bool isReached = i < mission.LastCompletedStep;  // `LastCompletedStep` is 1 for the first step
            rows.Add({i, steps[i], isReached});
        }
    }
    StepBonusesList->Set(user, rows);
}

/// Shows the cash and the technology points that the alliance's city has received for the completed steps. The city
/// gets nothing for steps that were completed before it was founded.
void AllianceMissionInfoContext::ShowCityShare(const UserReadGuard& user, const AllianceMission& mission) {
    const auto foundingTime =
        user.Alliance().City().HasAllianceCity() ? user.Alliance().City().TimeCreated() : std::nullopt;
    double cash = 0, techPoints = 0;
    const int32_t rewardedSteps = HasReward && foundingTime ? mission.LastCompletedStep : 0;
    for (int32_t step = 0; step < rewardedSteps; ++step) {
        const auto reward = GetStepReward(step);
        const auto* completionTime = mission.StepsCompleteTimes ? mission.StepsCompleteTimes.Find(step) : nullptr;
        const bool isForCity = completionTime && *completionTime >= *foundingTime;
        if (!isForCity || !reward || !reward->AllianceResources) continue;
        cash += reward->AllianceResources->Cash;
        techPoints += reward->AllianceResources->TechPoints;
    }
    HasAllianceBonus.Set(cash + techPoints > 0);
    CashCount.Set(cash);
    TechPointsCount.Set(techPoints);
}

/// Shows the remaining time of the mission. When the time is over, the server still has to calculate the result. Until
/// the client has received it, the title says so.
void AllianceMissionInfoContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto mission = user.Alliance().Missions().GetAllianceMission(MissionId);
    if (!mission) return;
    const TimeSpan remainingTime = mission->DateTo - user.Normalization().Time();
    const bool isRunning = remainingTime > TimeSpan() && !MissionCompleted;
    Duration.Set(isRunning ? FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Full) : "");
    if (MissionCompleted)
        TextTitle.SetLocalizedValue("forms-allianceMissionForm-missionCompleted");
    else
        TextTitle.SetLocalizedValue(isRunning ? "forms-allianceMissionForm-completionTime"
                                              : "forms-allianceMissionForm-missionIsCompleting");
}

/// Which screen this is depends on the task. For most tasks, it is the map.
void AllianceMissionInfoContext::OnClickFirstButton() {
    const auto forms = AppViewModel::Forms();
    switch (_type) {
    case Stats::TroopsTrained: forms->Open(FormType::UnitShopForm); return;
    case Stats::RaidLocationsCompleted: return Service<IFormOpener>()->OpenRaidLocations();
    case Stats::DailyQuestsCompleted: return Service<IFormOpener>()->OpenDailyQuestsForm(DailyQuestKind::Daily);
    default: forms->Close(); Service<MainSceneManager>()->OpenMap();
    }
}

void AllianceMissionInfoContext::OnComplete() {
    AppViewModel::Forms()->Close();
    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::MissionChest));
}

/// Shows a member with the points that this member has earned in the mission, and with the position of the member's
/// base. The position is empty if the member has no base on the map.
void AllianceMissionRatingItemContext::Set(const UserReadGuard& user, const Params& params) {
    IsYou.Set(params.IsYou);
    Place.Set(params.Place);
    RankName.Set(AllianceInfoHelper::GetRankName(params.Rank));
    Points.Set(FormatHelper::Amount(std::floor(params.Points)));
    const auto note = AppModel::UserNotes()[params.UserId];
    Name.Set(note ? note->SectorName : "");
    Coords.Set(LocationsHelper::GetMapPosString(note && note->IsActiveOrMovingOnMap() ? note->MapPos : nullptr));
    if (note)
        AvatarContext->Set(user, note);
    else
        AvatarContext->SetUnknown();
}

void AllianceMissionRatings::Initialize(const UserReadGuard&) {
    MembersDropDown->SetLocalized({"forms-allianceMissionForm-sort-byPoint", "forms-allianceMissionForm-sort-byRank",
                                   "forms-allianceMissionForm-sort-byLevel", "forms-allianceMissionForm-sort-byName"});
}

void AllianceMissionRatings::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Missions().OnChanged);
    Subscriber.Enable(user.Alliance().Missions().OnMissionChanged);
}

void AllianceMissionRatings::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const auto mission = alliance.Missions().GetAllianceMission(MissionId);
    if (!mission || !alliance.HasAlliance()) return;
    ButtonText.SetLocalizedValue(_showsOnlyUser ? "forms-allianceMissionForm-showAll"
                                                : "forms-allianceMembersForm-showMe");

    struct Row {
        AllianceMissionRatingItemContext::Params Item;
        String Name;
        int32_t Level;
    };
    auto rows = List<Row>::New();
    for (const auto& member : alliance.Membership().Members()) {
        const auto note = AppModel::UserNotes()[member->UserId];
        rows.Add({{.UserId = member->UserId,
                   .Points = RoundHalfToEven(alliance.Missions().GetUserProgress(*mission, member->UserId)),
                   .Rank = member->RankId,
                   .IsYou = member->UserId == user.Id()},
                  note ? note->SectorName : "",
                  note ? note->Level : 0});
    }
    rows.Sort([order = static_cast<SortType>(MembersDropDown->Index())](const Row& a, const Row& b) {
        switch (order) {
        case SortType::Rank: return a.Item.Rank < b.Item.Rank;
        case SortType::Level: return a.Level > b.Level;
        case SortType::Name: return a.Name < b.Name;
        default: return a.Item.Points > b.Item.Points;
        }
    });
    auto items = List<AllianceMissionRatingItemContext::Params>::New();
    int32_t place = 0;
    for (auto& row : rows) {
        row.Item.Place = ++place;
        const bool isFound = _searched == "" || row.Name.ToLower().Contains(_searched);
        if (_showsOnlyUser ? row.Item.IsYou : isFound) items.Add(row.Item);
    }
    const bool hasPoints = mission->Value > 0;
    Members->Set(user, hasPoints ? items : List<AllianceMissionRatingItemContext::Params>::New());
    NoRatingsYet.Set(!hasPoints);
    ShowNoSuchUser.Set(hasPoints && items.Count() == 0);
    ShowMyButtonVisibility.Set(hasPoints && rows.Count() > 1);
}

void AllianceMissionRatings::OnSearch() {
    _searched = SearchString.Value().Trim().ToLower();
    _showsOnlyUser = false;
    MarkAsDirty();
}

void AllianceMissionRatings::OnShowUser() {
    _showsOnlyUser = !_showsOnlyUser;
    _searched = "";
    SearchString.Set("");
    MarkAsDirty();
}

AllianceMissionContext::AllianceMissionContext() {
    TitleText.SetLocalizedValue("forms-allianceMissionForm-formTitle");
    Tabs->InitWithTabs({Info, Ratings});
}

void AllianceMissionContext::Initialize(const UserReadGuard&) {
    Info->MissionId = Ratings->MissionId = NotEmptyState()->MissionId;
    Tabs->SetTab(0);
}

void AllianceMissionContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

void AllianceMissionContext::Refresh(const UserReadGuard& user) { AllianceInfoHelper::LeaveUnlessMember(user); }

}
