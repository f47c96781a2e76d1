#include "screens/scene/navigation/SideButtonsContext.h"

#include <algorithm>
#include <functional>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/SessionChestWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/MessageWrapper.h"
#include "model/payments/CrossPromotionManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/bank/OfferButtons.h"
#include "screens/controls/GlobalEventItems.h"
#include "screens/controls/ShowMessage.h"
#include "screens/features/FutureCityContexts.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/FormsHelper.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/VipStates.h"
#include "screens/login/GamesService.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/profile/WisdomHelper.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/quests/QuestsFilterHelper.h"
#include "screens/rewards/LevelUpContexts.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainUiButtonContext, Context,
    FIELD(Caption), FIELD(Picture), FIELD(Amount), FIELD(IsHighlighted), FIELD(IsReward), FIELD(Timer), METHOD(OnClick))
VANTREL_TYPE(SideButtonsContext, RefreshableContext,
    FIELD(MainSceneMode), FIELD(Shop), FIELD(Beside), FIELD(Rewards), FIELD(Others), FIELD(HiddenRewardCount),
    FIELD(HasHiddenNews), FIELD(Change))

using Button = std::optional<SideButton>;

/// The largest number of buttons beside the base that appear and disappear. Permanent buttons are shown in addition.
/// More buttons would hide too much of the base.
static constexpr int32_t MaxChangingButtons = 2;

static Action<> Open(const ToOpen<FormType>& screen) {
    return [=] { AppViewModel::Forms()->Open(screen); };
}

static Button Quests(const UserReadGuard& user) {
    return SideButton{.Caption = "forms-questsForm-headerTitle",
                      .Picture = "Pictures/Rewards/Folder",
                      .OnClick = Open(FormType::QuestsForm),
                      .Amount = QuestsFilterHelper::GetCompletedQuests(user).Count(),
                      .IsPermanent = true,
                      .IsReward = true};
}

// Buttons for things that the player owns or can always use. They are null while the player can't use them.

/// Returns when the button of the shop must be updated because of this offer: when the offer ends, or when it is no
/// longer marked as special. Returns null if neither will happen.
static std::optional<DateTime> GetNextUpdate(const UserPromotionOffer& offer, DateTime now) {
    auto next = offer.ValidTillClient();
    const auto indicator = UserPromotionOfferExtensions::GetSpecialIndicatorValidTillTime(offer);
    if (indicator && *indicator > now && (!next || *indicator < *next)) next = indicator;
    return next && *next > now ? next : std::nullopt;
}

static constexpr const char* ShopCaption = "mainScene-bank";

/// The captions of the buttons that rarely disappear, in the order of the menu. The future city's button has one of two
/// captions.
static constexpr std::string_view LastingCaptions[] = {
    "forms-questsForm-headerTitle", "mainScene-periodicQuests", "mainScene-dailyQuests", "mainScene-chest",
    ShopCaption,                    "mainScene-futureCity",     "mainNavigation-sector", "mainScene-vip",
    "mainScene-items",              "mainScene-protection",     "mainScene-contacts",    "mainScene-experience",
    "mainScene-mines"};

/// Returns the button that opens the shop for gold. The number counts the offers that are marked as special or new. The
/// button is highlighted instead of showing a number if a prize from a bought offer is waiting. It is also highlighted
/// during the event `Bluelight`, in which players get chests for their payments.
static Button Bank(const UserReadGuard& user) {
    SideButton button{ShopCaption, "Pictures/Rewards/GoldMoney", Open(FormType::BankForm)};
    if (Features()->PromotionOffers->HideOffers) return button;
    const bool hasGenerals =
        user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGeneralHeadquarters);
    for (const auto& offer : user.Promotions().GetActivePromotions()) {
        // Topazes are only useful for generals, so players without generals don't see these offers.
        if (offer->VirtualCurrencyType == VirtualCurrencyType::Topazes && !hasGenerals) continue;
        if (UserPromotionOfferExtensions::ShowSpecialIndicator(*offer) ||
            UserPromotionOfferExtensions::ShowCounterIndicator(*offer))
            ++button.Amount;
        // Update the button when the first of the offers ends or loses its mark.
        const auto update = GetNextUpdate(*offer, user.Normalization().Time());
        if (update && (!button.NextUpdate || *update < *button.NextUpdate)) button.NextUpdate = update;
    }
    const bool hasPrize = user.Promotions().HasActiveRetentionPackPrize();
    if (hasPrize) button.Amount = 0;  // the prize is more important than the number of offers
    button.IsHighlighted = hasPrize || user.Bluelight().GetActive();
    return button;
}

/// Returns the button that shows how long the player can't be attacked. New players are protected for some days. All
/// other players need a shield. For them, the button opens the list of their shields, or a popup that sells a shield if
/// they have none.
static Button Protection(const UserReadGuard& user) {
    SideButton button{"mainScene-protection", "Pictures/Rewards/Shield", nullptr};
    if (user.Experience().IsUserUnderNoviceProtection()) {
        button.OnClick = [] {
            ShowMessage("controls-beginnerUserControl-description", StaticData::Current()->NoviceUserLevel);
        };
        button.Until = user.Stats().RegistrationTime().AddDays(StaticData::Current()->NoviceUserDays);
        return button;
    }
    button.OnClick = Open({FormType::MyItemsForm, New<BlackMarketState>(Categories::SectorShield)});
    if (const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::UserFullProtection);
        effect && effect->ActiveState) {
        button.Until = effect->ActiveState->Until;
        button.OnClick = Open(FormType::MyItemsForm);  // lists the active effects
    } else if (BlackMarketItemsProvider::ItemsCountByCategories(user, Categories::SectorShield) == 0) {
        if (const auto offer = BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFullProtection))
            button.OnClick = [offer] { AppViewModel::Popups()->Open(offer); };
    }
    return button;
}

/// Returns the button that opens the player's items. The number counts the chests with random content that can be
/// opened. The button is highlighted if the player has chests from alliance missions, because they expire. If there are
/// chests of one of these kinds, the screen opens with them.
static Button MyItems(const UserReadGuard& user) {
    const int32_t chests = BlackMarketItemsProvider::ItemsCountByCategories(user, Categories::GachaChests);
    const bool hasMissionChest = BlackMarketItemsProvider::ItemsCountByCategories(user, Categories::MissionChest) > 0;
    const auto category = chests > 0 ? Categories::GachaChests : Categories::MissionChest;
    return SideButton{.Caption = "mainScene-items",
                      .Picture = "Pictures/Places/Backpack",
                      .OnClick = Open({FormType::MyItemsForm,
                                       chests > 0 || hasMissionChest ? New<BlackMarketState>(category) : nullptr}),
                      .Amount = chests,
                      .IsHighlighted = hasMissionChest};
}

/// Returns the button that opens the raid locations, or nothing if the player's base isn't on the map yet.
static Button Radar(const UserReadGuard& user) {
    if (!user.MapPos()) return {};
    return SideButton{.Caption = "mainScene-radar",
                      .Picture = "Pictures/Map/Raid",
                      .OnClick = [] { LocationsHelper::OpenRaids(); },
                      .Amount = LocationsHelper::CountRaids(user, /*isFuture=*/false),
                      .HasMenuButton = true};
}

/// Returns the button that opens the list of dynamic mines, which appear and disappear on the map. Returns nothing if
/// the radar has found none.
static Button Mines(const UserReadGuard&) {
    const int32_t count = AppModel::LocationNotes().GetAvailableMines().Count(&LocationNote::IsDynamicMine);
    if (count == 0) return {};
    return SideButton{.Caption = "mainScene-mines",
                      .Picture = "Pictures/Map/Deposit2",
                      .OnClick = [] { Service<IFormOpener>()->OpenDynamicMines(); },
                      .Amount = count};
}

static Button PvpContacts(const UserReadGuard& user) {
    if (!user.MapPos() || !Features()->UserContact->Enabled) return {};
    return SideButton{"mainScene-contacts", "Pictures/Places/Contacts", Open(New<PvpContactsState>())};
}

/// Returns the button that opens the generals. If the player has no generals yet, the button offers to build their
/// headquarters, or shows the level that the player needs for that.
static Button Generals(const UserReadGuard& user) {
    if (!Features()->Generals->Enabled) return {};
    const bool hasHeadquarters = user.Generals().HasCompletedWizard(GeneralsQuestId::BuildGeneralsBuildingPrototypeId);
    // The player gets the quests for the headquarters at the required level. So if there are such quests, the player
    // has reached this level.
    const bool isLevelReached = user.Quests().GetQuests(QuestCategoryId::GeneralsWizard).Count() > 0;
    SideButton button{.Caption = "mainScene-generals",
                      .Picture = "Pictures/Places/Generals",
                      .OnClick = Action<>(isLevelReached ? &OfferGeneralsHeadquarters : &ShowLevelForGenerals),
                      .HasMenuButton = true};
    if (hasHeadquarters) button.OnClick = Open(New<GeneralsCenterState>());
    return button;
}

static Button BuyExperience(const UserReadGuard& user) {
    if (!user.Shop().IsExperienceForSale()) return {};
    return SideButton{"mainScene-experience", "Pictures/Rewards/Experience",
                      [] { AppViewModel::Popups()->Open(PopupType::PurchaseLevelUpPopup); }};
}

/// Returns the button that switches between the base and the future city. Players who can't enter the city yet see the
/// requirements. The button is highlighted when they meet all of them.
static Button FutureCity(const UserReadGuard& user) {
    if (!Features()->FutureCity->Enabled) return {};
    static constexpr auto GoTo = [](SceneLayer layer) {
        AppViewModel::Forms()->Leave();  // the button is also in the menu, which would cover the city
        Service<MainSceneManager>()->OpenSector(layer);
    };
    if (MainSceneManager::Scene()->FutureSectorActive())
        return SideButton{.Caption = "mainNavigation-sector",
                          .Picture = "Pictures/Places/Base",
                          .OnClick = [] { GoTo(SceneLayer::Default); },
                          .IsPermanent = true};
    const Action<> enter = [] { GoTo(SceneLayer::Future); };
    const Action<> showRequirements = [enter] {
        AppViewModel::ModalPopups()->Open(New<FutureCityRequirementsState>(enter));
    };
    const bool isOpen = user.FutureCity().FutureCityAvailable();
    return SideButton{.Caption = "mainScene-futureCity",
                      .Picture = "Pictures/Buildings/814Normal",
                      .OnClick = isOpen ? enter : showRequirements,
                      .IsHighlighted = !isOpen && FutureCityRequirement::AreAllReached(user),
                      .IsPermanent = isOpen};
}

/// Returns the button that opens the raid locations of the future, which are called infestations. The button is shown
/// only in the future city.
static Button Infestations(const UserReadGuard& user) {
    if (!MainSceneManager::Scene()->FutureSectorActive() || !user.MapPos()) return {};
    return SideButton{.Caption = "forms-radar-tab-future",
                      .Picture = "Pictures/Map/Infestation",
                      .OnClick = [] { Service<IFormOpener>()->OpenFutureInfestations(); },
                      .Amount = LocationsHelper::CountRaids(user, /*isFuture=*/true),
                      .IsPermanent = true};
}

// Buttons for things that the player should see or do now. They are null if there is nothing new.

/// Returns the button that opens the chest for players who stay in the game for some time. Before this time, the button
/// shows how long the player has to wait.
static Button SessionChest(const UserReadGuard& user) {
    if (!Features()->SessionChest->Enabled || !user.SessionChest().HasData()) return {};
    SideButton button{"mainScene-chest", "Pictures/Rewards/Chest", nullptr};
    button.IsReward = true;
    const auto time = user.SessionChest().NextChestFinishTime();
    if (time <= user.Normalization().Time()) {
        button.OnClick = [] { AppViewModel::Popups()->Open(PopupType::SessionChestLoyaltyPopup); };
        button.IsHighlighted = true;
    } else {
        button.OnClick = [time] {
            AppViewModel::Popups()->Open(New<TimerState>(Localized("popup-sessionChest-titleTimer"), time));
        };
        button.Until = time;
        button.TimeFormat = DateFormatModes::ThreeValues;
    }
    return button;
}

/// Returns the button that opens the current events.
static Button Events(const UserReadGuard& user) {
    if (!FormsHelper::CheckCanOpenEventForm(user)) return {};
    const auto events = GlobalEventsHelper::GetGlobalEventData(user);
    if (!events.Shown) return {};
    return SideButton{.Caption = "forms-featuresAgregator-TemporaryEvents",
                      .Picture = "Pictures/Places/Cup",
                      .OnClick = Open(FormType::TournamentSelectorForm),
                      .Amount = events.CompletedEventsCount,
                      .Until = events.Shown->End(),
                      .HasMenuButton = true,
                      .IsReward = true};
}

/// Returns the button that opens the daily quests.
static Button DailyQuests(const UserReadGuard& user) {
    const auto isDaily = [](const auto& state) { return state->Find(&QuestCompletion::Daily) != nullptr; };
    const auto quests = user.Quests().OpenedStates().Where(isDaily);
    if (quests.Count() == 0) return {};
    return SideButton{
        .Caption = "mainScene-dailyQuests",
        .Picture = "Pictures/Rewards/Quests",
        .OnClick = [] { Service<IFormOpener>()->OpenDailyQuestsForm(); },
        .Amount = quests.Count([](const auto& state) { return state->StateId == QuestStateId::Completed; }),
        .IsReward = true};
}

static Button PeriodicQuests(const UserReadGuard& user) {
    if (!user.PeriodicQuests().HasPeriodicQuests()) return {};
    return SideButton{.Caption = "mainScene-periodicQuests",
                      .Picture = "Pictures/Places/Checklist",
                      .OnClick = [] { Service<IFormOpener>()->OpenPeriodicQuestsForm(); },
                      .Amount = user.PeriodicQuests().GetAllGroupsCompletedQuestsCount(),
                      .IsReward = true};
}

/// Returns the button that opens the allies' requests for help.
static Button AllianceHelp(const UserReadGuard& user) {
    const int32_t count = user.Alliance().HasAlliance() ? user.Alliance().Help().GetDevelopmentRequestsCount() : 0;
    if (count == 0) return {};
    return SideButton{.Caption = "mainScene-help",
                      .Picture = "Pictures/Rewards/Worker",
                      .OnClick = [] { Embassy::Open(EmbassyTab::ConstructionRequests); },
                      .Amount = count};
}

/// Returns the button that opens the calendar with the daily rewards. The number counts the rewards that the player
/// hasn't collected yet. If there are none, the button still appears once a day as a reminder, until the player
/// has opened the rewards. There is no reminder on the player's first day.
static Button Loyalty(const UserReadGuard& user) {
    // There are two kinds of daily rewards. The player has to collect the rewards of `program`, but gets those of
    // `rewards` automatically.
    const auto& program = user.LoyaltyProgram();
    const auto& rewards = user.DailyReward();
    const bool isAfterFirstDay = program.Enabled()
                                     ? program.CurrentDay() > 1 && program.CurrentDay() <= program.LoyaltyDaysCount()
                                     : rewards.Enabled() && rewards.GetCurrentDay() > 1;
    const bool isReminder =
        user.Stats().IsFirstSignInToday() && isAfterFirstDay && !MainSceneManager::Scene()->DailyRewards->WasOpened;
    const int32_t uncollected = program.GetUnclaimedPrizesCount();
    if (!isReminder && uncollected == 0) return {};
    // New players get chests, which have a tab of their own. Open this tab if there is nothing to collect in the
    // calendar.
    const auto tab = uncollected == 0 && rewards.IsNoviceProgramActive() ? VipStatusTab::NoviceDailyReward
                                                                         : VipStatusTab::DailyLoyalty;
    return SideButton{.Caption = "mainScene-loyalty",
                      .Picture = "Pictures/Places/Calendar",
                      .OnClick = [tab] { AppViewModel::Forms()->Open(New<VipStatusState>(tab)); },
                      .Amount = uncollected,
                      .IsHighlighted = uncollected == 0,
                      .IsReward = true};
}

/// Returns the button that opens the wisdom skills if the player can choose a new one.
static Button NewSkill(const UserReadGuard& user) {
    if (!WisdomHelper::HasNewWisdomSkill(user)) return {};
    return SideButton{.Caption = "mainScene-newSkill",
                      .Picture = "Pictures/Places/NewBonus",
                      .OnClick = Open({FormType::CurrentUserInfoForm, FormNavigation::OpenTab(FormTabs::Wisdom)}),
                      .IsHighlighted = true};
}

/// Returns the button that opens the gift that waits for the player.
static Button GiftQuest(const UserReadGuard& user) {
    const auto gift = user.Quests().OpenedStates().LastOrDefault([](const auto& state) {
        return QuestWrapper::IsDynamicGift(*state) && state->StateId == QuestStateId::Completed;
    });
    if (!gift) return {};
    return SideButton{.Caption = "mainScene-giftQuest",
                      .Picture = "Pictures/Rewards/Gift",
                      .OnClick = [quest = UserRef(user, gift)] {
                          AppViewModel::Popups()->Open(PopupType::GiftRewardPopup, New<GiftRewardPopupState>(quest));
                      },
                      .IsHighlighted = true,
                      .IsReward = true};
}

/// Returns the button that opens the quest for connecting the player's account with another service, such as Facebook.
/// The button disappears when the quest is completed, or on the day that is `seconds` after the player's registration.
/// If `seconds` is negative, there is no time limit.
static Button ConnectAccount(const UserReadGuard& user, const Ref<QuestState>& quest, int32_t seconds,
                             const char* caption) {
    if (!quest || quest->StateId == QuestStateId::Completed) return {};
    const bool isTooLate = seconds >= 0 && user.Normalization().Time().Date() >=
                                               user.Stats().RegistrationTime().AddSeconds(seconds).Date();
    if (isTooLate) return {};
    return SideButton{caption, "Pictures/Portraits/unknown", Open(New<QuestInfoState>(UserRef(user, quest)))};
}
static Button AccountQuest(const UserReadGuard& user) {
    static constexpr int32_t LastLevelWithoutButton = 19;
    if (user.Experience().Level() <= LastLevelWithoutButton) return {};
    return ConnectAccount(user, user.Quests().OrvandiIdState(), Features()->ShowOrvandiIdConnectionButtonSeconds,
                          "mainScene-account");
}
static Button SocialQuest(const UserReadGuard& user) {
    return ConnectAccount(user, user.Quests().FacebookIdState(), Features()->ShowFBConnectionButtonSeconds,
                          "mainScene-friends");
}

static void ShowAchievements() {
    const Action<> show = [] { GamesService::Plugin()->ShowAchievements(); };
    GamesService::Plugin()->IsAuthenticated() ? show() : GamesService::Login(show);
}

static Button Achievements(const UserReadGuard&) {
    if (!Features()->GooglePlayButtonEnabled || !GamesService::Plugin()->IsAvailable()) return {};
    return SideButton{"mainScene-achievements", "Pictures/Rewards/Points", &ShowAchievements};
}

static Button CrossPromo(const UserReadGuard&) {
    if (!AppModel::CrossPromotion().IsActive()) return {};
    return SideButton{"mainScene-otherGame", "Pictures/Rewards/Key",
                      [] { AppViewModel::Popups()->Open(PopupType::CrossPromoPopup); }};
}

void MainUiButtonContext::Set(const SideButton& button) {
    _onClick = button.OnClick;
    const auto caption = Localized(button.Caption);
    Caption.Set(button.Level > 0 ? Format("{0} {1}", caption, button.Level) : caption);
    Picture.Set(button.Picture);
    Amount.Set(button.Amount);
    IsHighlighted.Set(button.IsHighlighted);
    IsReward.Set(button.IsReward);
    Timer->Set(button.Until, button.TimeFormat, {.IgnoreWeeks = true});
}

SideButtonsContext::SideButtonsContext()
    : MainSceneMode(MainSceneManager::Scene(), MainSceneManager::Scene()->MainSceneMode) {
    MainSceneMode.OnChange.Subscribe(_onModeChanged);
}

/// Refreshes the buttons when something changes that decides which buttons are shown or marked.
void SideButtonsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(user.Bluelight().OnChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
    Subscriber.Enable(user.Locations().RadarLocationLoaded);
    Subscriber.Enable(user.Sector().OnBuildingsAdded);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Help().OnChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.DailyReward().OnChanged);
    Subscriber.Enable(user.LoyaltyProgram().OnChanged);
    Subscriber.Enable(user.SessionChest().ChestChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.Enable(user.Messages().OnMessagesChanged);
    Subscriber.Enable(user.Wisdom().OnChanged);
    Subscriber.Enable(AppModel::CrossPromotion().InfoReceived);
    Subscriber.Enable(AppViewModel::Forms()->OnFormStateChanged());  // opened news disappear
}

/// Returns all buttons that are useful now, in the order in which they are shown. The buttons for offers are in the
/// middle.
static List<SideButton> GetAll(const UserReadGuard& user) {
    static constexpr Button (*BeforeOffers[])(const UserReadGuard&) = {
        Quests, Bank, FutureCity, Infestations, GiftQuest, Loyalty, SessionChest};
    static constexpr Button (*AfterOffers[])(const UserReadGuard&) = {
        AllianceHelp, NewSkill,    Events,   PeriodicQuests, Radar,        Mines,       MyItems,      Protection,
        DailyQuests,  PvpContacts, Generals, BuyExperience,  AccountQuest, SocialQuest, Achievements, CrossPromo};
    auto buttons = List<SideButton>::New();
    const auto add = [&](const auto& getters) {
        for (const auto getButton : getters)
            if (const auto button = getButton(user)) buttons.Add(*button);
    };
    add(BeforeOffers);
    OfferButtons::AddTo(buttons, user);
    add(AfterOffers);
    return buttons;
}

/// Returns the buttons that are shown beside the base: the permanent ones and `MaxChangingButtons` others. Permanent
/// buttons come first, then buttons with something new, then buttons that are already visible. `places` contains the
/// captions of the visible buttons.
static List<SideButton> ChooseBeside(const List<SideButton>& all, const std::vector<std::string_view>& places) {
    enum Priority { Permanent, WithNews, AlreadyVisible, Other };
    const auto getPriority = [&](const SideButton& button) {
        if (button.IsPermanent) return Permanent;
        if (button.HasNews()) return WithNews;
        return std::ranges::find(places, button.Caption) != places.end() ? AlreadyVisible : Other;
    };
    return all.OrderBy(getPriority).Take(all.Count(&SideButton::IsPermanent) + MaxChangingButtons);
}

/// Sorts the buttons beside the base so that they don't move under the player's finger. `places` contains the captions
/// of the buttons that are visible now, from top to bottom. These buttons keep their places. If a visible button isn't
/// in `buttons` any more, a new button takes its place.
static List<SideButton> KeepPlaces(List<SideButton> buttons, const std::vector<std::string_view>& places) {
    auto sorted = List<SideButton>::New();
    const auto moveToSorted = [&](const auto& isWanted) {
        const int32_t index = buttons.FindIndex(isWanted);
        if (index < 0) return;
        sorted.Add(buttons[index]);
        buttons.RemoveAt(index);
    };
    const auto isNew = [&](const SideButton& button) {
        return std::ranges::find(places, button.Caption) == places.end();
    };
    for (const auto caption : places) {
        const auto isHere = [=](const SideButton& button) { return button.Caption == caption; };
        if (buttons.Any(isHere))
            moveToSorted(isHere);
        else
            moveToSorted(isNew);
    }
    sorted.AddRange(buttons);
    return sorted;
}

/// Returns the next time at which one of the buttons changes, or null if none will.
static std::optional<DateTime> GetNextUpdate(const List<SideButton>& buttons, DateTime now) {
    std::optional<DateTime> nextUpdate;
    for (const auto& button : buttons)
        for (const auto& at : {button.Until, button.NextUpdate})
            if (at && *at > now && (!nextUpdate || *at < *nextUpdate)) nextUpdate = at;
    return nextUpdate;
}

static bool IsShop(const SideButton& button) { return button.Caption == std::string_view(ShopCaption); }

/// Updates the badge on the button that opens the menu. On the map, all buttons are hidden except the shop.
void SideButtonsContext::CountHidden(const UserReadGuard& user, const List<SideButton>& all) {
    const auto hidden = all.Where([&](const SideButton& button) {
        const bool isVisible =
            !MainSceneManager::Scene()->MapActive() && std::ranges::find(_places, button.Caption) != _places.end();
        return button.HasNews() && !isVisible && !IsShop(button);
    });
    HiddenRewardCount.Set(hidden.Count(&SideButton::IsReward));
    HasHiddenNews.Set(hidden.Count() > HiddenRewardCount || user.Messages().GetGlobalMessagesUnreadCount() > 0);
}

/// Chooses which buttons are shown beside the base, and which are in the menu. The shop always has its own button. When
/// the next button changes, for example because an offer ends, this function is called again.
void SideButtonsContext::Refresh(const UserReadGuard& user) {
    const auto all = GetAll(user);
    Shop->Set(all[all.FindIndex(IsShop)]);
    const auto beside = KeepPlaces(ChooseBeside(all.Where(std::not_fn(IsShop)), _places), _places);
    _places.clear();
    for (const auto& button : beside) _places.emplace_back(button.Caption);
    Beside->Set(beside);
    CountHidden(user, all);
    // For some screens, the menu has a separate button. Don't show a second one.
    // The lasting buttons come first, so that they keep their places when others appear and disappear.
    const auto inMenu = all.Where([](const SideButton& button) { return !button.HasMenuButton; })
                            .OrderBy([](const SideButton& button) {
                                return std::ranges::find(LastingCaptions, std::string_view(button.Caption));
                            });
    Rewards->Set(inMenu.Where(&SideButton::IsReward));
    Others->Set(inMenu.Where([](const SideButton& button) { return !button.IsReward; }));
    Change->Set(GetNextUpdate(all, user.Normalization().Time()), DateFormatModes::Single, {.IgnoreWeeks = true},
                {this, &SideButtonsContext::MarkAsDirty});
}

}
