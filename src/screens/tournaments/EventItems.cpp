#include "screens/tournaments/EventItems.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceMissionCommands.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/PromotionContentManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentRoundData.h"
#include "model/quests/TournamentStatsType.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/alliance/AllianceFlagsHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/forms/TournamentStates.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "screens/tournaments/TournamentHelper.h"
#include "screens/tournaments/TournamentRewardHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalEventTournamentItemContext, GlobalEventSelectorItemContextBase,
    FIELD(StateId), FIELD(CollectedPoints), FIELD(IconIndex), FIELD(QuestStateText), FIELD(ComplexityValue),
    FIELD(CurrentRound), FIELD(CvcStanding), FIELD(CapturedFlags), FIELD(HasReward), FIELD(RewardText),
    FIELD(IsClanTournament), FIELD(ShowIcon), FIELD(TournamentMultiplierValue))
VANTREL_TYPE(GlobalEventAllianceMissionItemContext, GlobalEventSelectorItemContextBase,
    FIELD(HasReward), FIELD(IsActive), FIELD(CollectedPoints), FIELD(QuestStateText), FIELD(Picture))
VANTREL_TYPE(GlobalEventQuestTeaserItemContext, GlobalEventSelectorItemContextBase,
    FIELD(IsClanTournament), FIELD(QuestStateText), FIELD(ComplexityValue), FIELD(CurrentRound),
    FIELD(RequiredAllianceCityLevel))
VANTREL_TYPE(GlobalEventDiscountItemContext, GlobalEventSelectorItemContextBase, FIELD(DiscountValue))
VANTREL_TYPE(GlobalEventRobberyGeneralsItemContext, GlobalEventSelectorItemContextBase, FIELD(TooltipText))
VANTREL_TYPE(GlobalEventGeneralsItemContext, GlobalEventSelectorItemContextBase)
VANTREL_TYPE(GlobalEventPvEGeneralsItemContext, GlobalEventSelectorItemContextBase)
VANTREL_TYPE(GlobalEventPersonalEventItemContext, GlobalEventSelectorItemContextBase)
VANTREL_TYPE(PromoGiftItemContext, GlobalEventSelectorItemContextBase, FIELD(GiftIconName))

static void Open(const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); }

static String GetComplexity(const Quest& quest) {
    switch (quest.TournamentComplexity) {
    case TournamentComplexity::Low: return Localized("forms-globalEventsSelector-tournament-complexity-low");
    case TournamentComplexity::Mid: return Localized("forms-globalEventsSelector-tournament-complexity-medium");
    case TournamentComplexity::High: return Localized("forms-globalEventsSelector-tournament-complexity-height");
    default: return "";
    }
}
static String GetRound(const Ref<const TournamentRoundData>& round) {
    return round ? TournamentHelper::GetRoundNumber(round->CurrentRound) : String("");
}

/// Returns an index for the entry's icon. The template `TournamentRow` uses it to select the colour and the picture for
/// this type of tournament.
static int32_t GetColor(TournamentStatsType type) {
    switch (type) {
    case TournamentStatsType::PvE: return 0;
    case TournamentStatsType::PvP: return 2;
    case TournamentStatsType::TowerTroopsKilled: return 3;
    case TournamentStatsType::ExperienceGained: return 4;
    default: return 1;
    }
}

void GlobalEventTournamentItemContext::Set(const UserReadGuard& user, const Ref<QuestState>& state) {
    GlobalEventSelectorItemContextBase::Set(user, {.State = UserRef(user, state), .EventType = EventType::Tournament});
    EventStateId.Set(GlobalEventState::Active);
}

void GlobalEventTournamentItemContext::Subscribe(const UserReadGuard& user) {
    GlobalEventSelectorItemContextBase::Subscribe(user);
    Subscriber.Enable(user.Quests().QuestStateChanged, State.Get(user));
}

void GlobalEventTournamentItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    GlobalEventSelectorItemContextBase::RefreshOnNormalized(user);
    Refresh(user);
}

/// Returns a text about the flags in the alliance's city. For example, "2 × 15, 1 × 5" means two flags worth 15 points
/// each and one flag worth 5 points. Returns "" for tournaments without flags.
static String GetCapturedFlags(const UserReadGuard& user, const TournamentInfo& tournament) {
    using Tactics = AllianceTacticsWrapper;
    const auto cityId = user.Alliance().City().Id();
    const auto city = cityId && tournament.IsForFlags() ? AppModel::LocationNotes()[*cityId] : nullptr;
    const int32_t league = tournament.Standing->AllianceLeague - 1;  // starts at 0 here
    const int32_t ownKind = Tactics::GetFlagCategoryByLeagueIndex(league);  // the kind of the alliance's own flag
    String text = "";
    for (const auto& [kind, count] :
         AllianceFlagsHelper::CountFlags(user, city, tournament.State->PrototypeId, ownKind))
        text = text +
               Format(text == "" ? "{0} × {1}" : ", {0} × {1}", count, Tactics::GetFlagPointsWeightByCategoryId(kind));
    return text;
}

/// Returns the points to show in the list:
/// - In tournaments for flags: the points of the alliance's city.
/// - If the alliance collects points together: the player's contribution to them. New members of an alliance are on
///   trial, and the points that they earn in this time don't count.
/// - In other tournaments: the player's own points.
static double GetCollectedPoints(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    if (tournament.IsForFlags()) return user.Alliance().Tactics().GetOwnTournamentPoints(state->PrototypeId);
    const bool allianceCollectsPoints = state->RoundData || !quest->TournamentAlliancePointsBonuses.IsNullOrEmpty();
    return allianceCollectsPoints ? standing->AllianceUserPoints : static_cast<double>(tournament.UserPoints());
}

/// Returns a text that marks new and completed tournaments, and "" for all others.
static String GetStateText(QuestStateId state) {
    switch (state) {
    case QuestStateId::Completed: return Localized("forms-tournamentsSelector-completed");
    case QuestStateId::New: return Localized("forms-globalEventSelector-questState-new");
    default: return "";
    }
}

/// Shows a tournament in the list of events: its state, the collected points and whether there is a reward.
void GlobalEventTournamentItemContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, State);
    if (!tournament) return;
    const auto& [state, quest, standing] = tournament;
    Name.Set(LocalizedText::TextOf(quest->Name));
    const auto stateId = TournamentHelper::GetTournamentStateId(user, tournament);
    StateId.Set(stateId);
    QuestStateText.Set(GetStateText(stateId));
    IconIndex.Set(GetColor(tournament.StatsType()));
    ComplexityValue.Set(GetComplexity(*quest));
    CurrentRound.Set(GetRound(state->RoundData));
    if (state->RoundData) {
        // For tournaments with rounds, also show the alliance's victories and its place.
        const auto& summary = standing->CvCSummaryInfo;
        CvcStanding.SetLocalizedValue("forms-globalEventSelector-cvcStanding", standing->VictoryPoints,
                                      summary ? summary->LeaguePosition : standing->AllianceRatingPosition + 1);
    } else {
        CvcStanding.Set("");
    }
    CapturedFlags.Set(GetCapturedFlags(user, tournament));
    IsClanTournament.Set(state->RoundData || TournamentHelper::IsAllianceMarkerRequired(quest));
    CollectedPoints.Set(static_cast<int32_t>(GetCollectedPoints(user, tournament)));
    HasReward.Set(TournamentRewardHelper::HasReward(user, tournament));
    RewardText.SetLocalizedValue(tournament.IsForFlags() && !tournament.IsCompleted()
                                     ? "forms-tournament-rewardIfEndedNow"
                                     : "forms-tournament-rewardEarned");
    TournamentMultiplierValue.Set(TournamentHelper::GetMaxTournamentMultiplier(user, *state));
    ShowIcon.Set(TournamentMultiplierValue > 1 && !state->RoundData && Features()->ShowTournamentMaxMultiplier);
}

std::optional<DateTime> GlobalEventTournamentItemContext::GetExpirationTime(const UserReadGuard& user) {
    return State.Get(user)->TimeDeadline;
}

String GlobalEventTournamentItemContext::GetDurationTitle(const UserReadGuard& user) {
    const bool isCompleted = State.Get(user)->StateId == QuestStateId::Completed;
    return isCompleted || !String::IsNullOrEmpty(Duration) ? QuestsHelper::GetQuestDeadlineTitle(isCompleted)
                                                           : String("");
}

void GlobalEventTournamentItemContext::Click() { OpenTournament(State); }

void GlobalEventAllianceMissionItemContext::Set(const UserReadGuard& user, const Ref<AllianceMission>& mission) {
    _missionId = mission->Id;
    GlobalEventSelectorItemContextBase::Set(user, {.EventType = EventType::AllianceMissionType});
}

void GlobalEventAllianceMissionItemContext::Subscribe(const UserReadGuard& user) {
    GlobalEventSelectorItemContextBase::Subscribe(user);
    Subscriber.Enable(user.Alliance().Missions().OnChanged);
    Subscriber.Enable(user.Alliance().Missions().OnMissionChanged);
}

/// Shows a mission of the player's alliance in the list of events. The mission has a reward after its first step.
void GlobalEventAllianceMissionItemContext::Refresh(const UserReadGuard& user) {
    const auto mission = user.Alliance().Missions().GetAllianceMission(_missionId);
    if (!mission) return;
    Name.SetLocalizedValue("forms-allianceMissionForm-formTitle");
    Picture.Set(AllianceInfoHelper::GetMissionPicture(mission->StatsType));
    IsActive.Set(mission->MissionState != AllianceMissionState::Completed);
    QuestStateText.Set(IsActive ? String("") : Localized("forms-tournamentsSelector-completed"));
    CollectedPoints.Set(static_cast<int32_t>(user.Alliance().Missions().GetAllProgress(*mission)));
    HasReward.Set(mission->LastCompletedStep > 0);
}

std::optional<DateTime> GlobalEventAllianceMissionItemContext::GetExpirationTime(const UserReadGuard& user) {
    const auto mission = user.Alliance().Missions().GetAllianceMission(_missionId);
    return mission ? std::optional(mission->DateTo) : std::nullopt;
}

void GlobalEventAllianceMissionItemContext::Click() {
    if (IsActive || CollectedPoints > 0) return Open(New<AllianceMissionFormState>(_missionId));
    const auto alliance = AppModel::ReadUser().Alliance().UserAllianceId();
    if (alliance) Do(New<SetUserAllianceMissionStateCmd>(*alliance, _missionId, AllianceMissionState::OutroShown));
}

/// Shows an event that hasn't begun yet.
void GlobalEventQuestTeaserItemContext::Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event,
                                            Action<> onStarted) {
    _event = event;
    GlobalEventSelectorItemContextBase::Set(user,
                                            {.EventType = EventType::QuestTeaser, .Callback = std::move(onStarted)});
    const auto quest = GlobalEventsWrapper::GetGlobalEventQuest(*event);
    if (!quest) return;
    const auto& teaser = event->TeaserData;
    EventStateId.Set(GlobalEventState::Teaser);
    Name.Set(LocalizedText::TextOf(event->GlobalEventQuestData->UpcomingEventName));
    QuestStateText.SetLocalizedValue("forms-globalEvents-tournamentWithFlags-teaser-comingSoon");
    IsClanTournament.Set(teaser || TournamentHelper::IsAllianceMarkerRequired(quest));
    ComplexityValue.Set(GetComplexity(*quest));
    CurrentRound.Set(GetRound(teaser ? teaser->Round : nullptr));
    const auto cityLevel = event->AllianceFilter ? event->AllianceFilter->MinAllianceCityLevel : std::nullopt;
    if (cityLevel)
        RequiredAllianceCityLevel.SetLocalizedValue("forms-globalEventSelector-requiredCityLevel", *cityLevel);
    else
        RequiredAllianceCityLevel.Set("");
}

std::optional<DateTime> GlobalEventQuestTeaserItemContext::GetExpirationTime(const UserReadGuard&) {
    return _event->DateFilter ? _event->DateFilter->DateFrom : std::nullopt;
}
String GlobalEventQuestTeaserItemContext::GetDurationTitle(const UserReadGuard&) {
    return Localized("forms-globalEvents-tournamentWithFlags-teaser-startTimeTitle");
}

void GlobalEventQuestTeaserItemContext::Click() {
    if (_event->TeaserData)
        Open(New<CvcTournamentState>(_event));
    else
        Open(New<TournamentTeaserState>(_event));
}

void GlobalEventDiscountItemContext::Set(const UserReadGuard& user, const Ref<const Discount>& discount,
                                         Action<> onOver) {
    _discount = discount;
    Show(GlobalEventsHelper::GetDiscountEventState(user, *discount));
    GlobalEventSelectorItemContextBase::Set(user,
                                            {.EventType = EventType::StaticDiscount, .Callback = std::move(onOver)});
}

/// Shows the size of a discount and its text. There are different texts before the discount begins and while it is
/// active.
void GlobalEventDiscountItemContext::Show(GlobalEventState state) {
    const auto& data = *_discount->Event->GlobalEventStaticDiscountData;
    EventStateId.Set(state);
    DiscountValue.Set(vantrel::ToString(data.DiscountValue));
    String text = "";
    if (state == GlobalEventState::Teaser) text = LocalizedText::TextOf(data.UpcomingEventText);
    if (state == GlobalEventState::Active) text = LocalizedText::TextOf(data.ActiveEventText);
    Name.Set(text);
}

/// Updates the discount when it begins or ends.
void GlobalEventDiscountItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto state = GlobalEventsHelper::GetDiscountEventState(user, *_discount);
    if (EventStateId != state) {
        Show(state);
        ExpirationTime = GetExpirationTime(user);
    }
    GlobalEventSelectorItemContextBase::RefreshOnNormalized(user);
}

std::optional<DateTime> GlobalEventDiscountItemContext::GetExpirationTime(const UserReadGuard&) {
    return EventStateId == GlobalEventState::Teaser ? _discount->StartTime : _discount->ExpirationTime;
}
String GlobalEventDiscountItemContext::GetDurationTitle(const UserReadGuard&) {
    if (EventStateId == GlobalEventState::Teaser)
        return Localized("forms-globalEventSelector-discount-leftTimeToStart");
    return QuestsHelper::GetQuestDeadlineTitle(String::IsNullOrEmpty(Duration));
}

/// The base has slots for buildings, and each kind of slot is for certain buildings. Finds the first free slot of these
/// kinds and opens the list of buildings that fit into it. Returns false if there is no free slot.
static bool OpenShop(std::initializer_list<SlotKindId> kinds) {
    const auto findFreeSlot = [&]() -> std::optional<int32_t> {
        const auto user = AppModel::ReadUser();
        for (const auto kind : kinds)
            for (const int32_t slot : user.Sector().GetSlotIdsByKindId(kind))
                if (!user.Sector().GetBuildingOnSlot(slot)) return slot;
        return {};
    };
    const auto state = New<BuildingShopState>();
    state->SlotId = findFreeSlot();
    if (state->SlotId) Open(state);
    return state->SlotId.has_value();
}

/// Opens the shop in which the discount applies. If the discount is for buildings but the base has no free slot for
/// them, the player can't build any. Then opens the black market instead.
void GlobalEventDiscountItemContext::Click() {
    const auto& types = _discount->Event->GlobalEventStaticDiscountData->TypeIds;
    const auto openMarket = [](Categories category) {
        Open({FormType::BlackMarketForm, New<BlackMarketState>(category)});
    };
    const auto openHospital = [](HospitalTab tab) {
        const auto hospital = New<HospitalFormState>();
        hospital->TabToOpen = tab;
        Open(hospital);
    };
    using enum StaticDiscountTypeId;
    // A discount can apply to several types of goods. Open the shop for the first one.
    switch (types.IsNullOrEmpty() ? StaticDiscountTypeId{} : StaticDiscountTypeId{types[0]}) {
    case BlackMarketTroops: return openMarket(Categories::StrategyTroops);
    case Gems: return openMarket(Categories::GemChests);
    case BuildingUpgradeItems: return openMarket(Categories::ConstructionItems);
    case SectorSkins: return openMarket(Categories::Skins);
    case DecorativeBuildings:
        if (OpenShop({SlotKindId::Decor})) return;
        break;
    case DefensiveAndRobotBuildings:
        if (OpenShop({SlotKindId::Turrets, SlotKindId::Robots})) return;
        break;
    case Resurrection:
    case FutureResurrection: return openHospital(HospitalTab::Hospital);
    case MassacreTournamentResurrection: {
        const bool hasLosses = !AppModel::ReadUser().Hospital().IsEmpty(LossesType::Massacre);
        return openHospital(hasLosses ? HospitalTab::MassacreLosses : HospitalTab::Hospital);
    }
    default: break;
    }
    constexpr auto DefaultCategory = Categories::BoostsSendingTroops;  // no category matches this discount
    openMarket(DefaultCategory);
}

static void OpenGenerals(GeneralCenterCategory category) {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdGeneralHeadquarters,
                                       New<GeneralsCenterState>(category));
}

void GlobalEventGeneralsItemContext::Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event,
                                         Action<> onOver) {
    _end = event->DateFilter ? event->DateFilter->DateTo : std::nullopt;
    GlobalEventSelectorItemContextBase::Set(user,
                                            {.EventType = EventType::GeneralsEvent, .Callback = std::move(onOver)});
    Name.SetLocalizedValue("form-globalEvent-requirment-name-GeneralEvent");
}

/// Opens the generals. A player without the headquarters for them gets an offer to build it. If the player's level is
/// too low, a message names the required level.
void GlobalEventGeneralsItemContext::Click() {
    const auto user = AppModel::ReadUser();
    const bool hasHeadquarters = user.Generals().HasCompletedWizard(GeneralsQuestId::BuildGeneralsBuildingPrototypeId);
    if (hasHeadquarters) return OpenGenerals(GeneralCenterCategory::Craft);
    // At the required level, the player gets quests for building the headquarters. So a player without these quests
    // hasn't reached the level.
    const bool isLevelReached = user.Quests().GetQuests(QuestCategoryId::GeneralsWizard).Count() > 0;
    return isLevelReached ? OfferGeneralsHeadquarters() : ShowLevelForGenerals();
}

bool GlobalEventPvEGeneralsItemContext::IsActive(const UserReadGuard& user) {
    const auto& settings = *Features()->Generals;
    const auto now = user.Normalization().Time();
    return settings.RaidRewardStartTime && settings.RaidRewardFinishTime && *settings.RaidRewardStartTime <= now &&
           now <= *settings.RaidRewardFinishTime;
}
void GlobalEventPvEGeneralsItemContext::Set(const UserReadGuard& user, Action<> onOver) {
    GlobalEventSelectorItemContextBase::Set(user,
                                            {.EventType = EventType::GeneralsEvent, .Callback = std::move(onOver)});
    Name.SetLocalizedValue("forms-globalEventSelector-raidGenerals");
}
std::optional<DateTime> GlobalEventPvEGeneralsItemContext::GetExpirationTime(const UserReadGuard&) {
    return Features()->Generals->RaidRewardFinishTime;
}
void GlobalEventPvEGeneralsItemContext::Click() { Service<IFormOpener>()->OpenRaidLocations(); }

std::optional<int32_t> GlobalEventRobberyGeneralsItemContext::GetItem(const UserReadGuard& user,
                                                                      const GlobalEvent& event) {
    const auto state = user.GlobalEvents().GetGlobalEventQuestState(event);
    const auto reward = state ? state->Find(&QuestCompletion::GuaranteedReward) : nullptr;
    return reward ? std::optional(static_cast<int32_t>(reward->ItemToActivate)) : std::nullopt;
}

/// A scroll is an item that recruits a random general. Shows an event in which a special general is certain after a
/// number of scrolls. Better scrolls (tier 3) bring a better general than tier 2, so they have another explanation.
void GlobalEventRobberyGeneralsItemContext::Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event,
                                                Action<> onOver) {
    _end = event->DateFilter ? event->DateFilter->DateTo : std::nullopt;
    GlobalEventSelectorItemContextBase::Set(
        user, {.EventType = EventType::RobberyGeneralsEvent, .Callback = std::move(onOver)});
    const auto quest = GlobalEventsWrapper::GetGlobalEventQuest(*event);
    Name.Set(quest ? LocalizedText::TextOf(quest->IntroText) : String(""));
    _item = GetItem(user, *event);  // the type of scroll
    String explanation = "";
    if (_item == static_cast<int32_t>(BlackMarketItemId::GeneralDropScrollTier2))
        explanation = Localized("controls-GlobalEventRobberyGenaralsListItem-2-tooltip-text");
    if (_item == static_cast<int32_t>(BlackMarketItemId::GeneralDropScrollTier3))
        explanation = Localized("controls-GlobalEventRobberyGenaralsListItem-tooltip-text");
    TooltipText.Set(explanation);
}

/// If the bank has an offer with this type of scroll, opens the offer. Otherwise opens the list of the player's
/// scrolls.
void GlobalEventRobberyGeneralsItemContext::Click() {
    UserRef<UserPromotionOffer> offer;
    if (_item) {
        const auto user = AppModel::ReadUser();
        offer = UserRef(user, user.Promotions().GetOfferWithBmi(*_item));
    }
    if (offer.IsNull()) return OpenGenerals(GeneralCenterCategory::Scrolls);
    Open(New<BankState>(offer));
}

void GlobalEventPersonalEventItemContext::Set(const UserReadGuard& user, const Ref<QuestState>& state) {
    GlobalEventSelectorItemContextBase::Set(user,
                                            {.State = UserRef(user, state), .EventType = EventType::PersonalEvent});
    if (const auto quest = user.Quests().GetQuestById(state->QuestId))
        Name.Set(QuestsHelper::GetQuestTitle(user, *quest, *state));
}
std::optional<DateTime> GlobalEventPersonalEventItemContext::GetExpirationTime(const UserReadGuard& user) {
    const auto& state = State.Get(user);
    return state->StateId == QuestStateId::Completed ? std::nullopt : state->TimeDeadline;
}
void GlobalEventPersonalEventItemContext::Click() { Open(New<QuestInfoState>(State)); }

/// Shows a free offer in the list of events. The offer can have its own title.
void PromoGiftItemContext::Set(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer) {
    _offer = UserRef(user, offer);
    GlobalEventSelectorItemContextBase::Set(user, {.EventType = EventType::PromotionGift});
    const auto& look = offer->InterfaceSettings();
    const auto title =
        look && look->TitleId ? AppModel::Promotions().Content->GetLocalization(*look->TitleId) : String();
    Name.Set(String::IsNullOrEmpty(title) ? Localized("specialOffer-PromotionTitleName") : title);
    GiftIconName.Set(OfferTexts::GetBanner(*offer));
}
std::optional<DateTime> PromoGiftItemContext::GetExpirationTime(const UserReadGuard& user) {
    return _offer.Get(user)->ValidTill;
}
void PromoGiftItemContext::Click() {
    AppViewModel::Popups()->Open(PopupType::PromoGiftRewardPopup, New<PromoGiftRewardState>(_offer));
}
}
