#include "screens/profile/ProfileContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/RatingCommands.h"
#include "model/quests/RatingManager.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/FollowNote.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MailStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/profile/WisdomHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UserRatingRowContext, Context, FIELD(Title), FIELD(Points), FIELD(Place))
VANTREL_TYPE(UserRatingContext, RefreshableContext, FIELD(RatingPeriodDropDownItems), FIELD(Ratings), FIELD(Sharing))
VANTREL_TYPE(SimpleUserProfileContext, RefreshableContext,
    FIELD(UserNote), FIELD(Level), FIELD(Experience), FIELD(RankString), FIELD(IsVipEnabled), FIELD(VipStatusActive),
    FIELD(VipLevel), FIELD(VipPoints), FIELD(VipActiveTime), FIELD(Allies), FIELD(Enemies), FIELD(Bonuses),
    FIELD(MoneyBonusTime), FIELD(Generals), FIELD(Income), FIELD(RatingBlock), FIELD(ServerInfo), FIELD(HasServers),
    FIELD(FlagCode), FIELD(ShowFlag), METHOD(ChangeName), METHOD(OnSelectAvatar), METHOD(OnOpenFlagSelector),
    METHOD(OnGoToOnMap))
VANTREL_TYPE(HeroBadgeContext, RefreshableContext, FIELD(UserNote), FIELD(Experience))
VANTREL_TYPE(UserInfoContext, FormContextBase,
             FIELD(Tabs), FIELD(InventoryEnabled), FIELD(IsWisdomAvailable), FIELD(IsNewMastery), FIELD(WisdomSale))
VANTREL_TYPE(AnotherUserProfileContext, RefreshableContext,
    FIELD(UserNote), FIELD(SectorSkinId), FIELD(RankString), FIELD(IsFutureCityOpened), FIELD(FlagCode), FIELD(Ratings),
    METHOD(OnGoToOnMap), METHOD(OnWriteMessage))
VANTREL_TYPE(AnotherUserInfoContext, FormContextBase, FIELD(Tabs), FIELD(UserGameDataEnabled))

void UserRatingRowContext::Set(const State& state) {
    Title.SetLocalizedValue(state.Title);
    Points.Set(state.Points);
    Place.Set(state.Place > 0 ? Format("{0}", state.Place) : String(""));
}

void UserRatingContext::SetUp() {
    RatingPeriodDropDownItems->OnItemSelected.Subscribe({this, &UserRatingContext::ShowRatings});
}

/// Shows a player's places in the rankings. At first, the selected period is this week for the current player, and "all
/// time" for others. The current player can also share the own place on Facebook.
void UserRatingContext::Set(int64_t userId) {
    if (userId == _userId) return;
    _userId = userId;
    const bool isOwn = userId == AppModel::UserId();
    RatingPeriodDropDownItems->SetLocalized(
        {"forms-userInfo-rating-allTime", "forms-userInfo-rating-thisWeek", "forms-userInfo-rating-lastWeek"},
        static_cast<int32_t>(isOwn ? RatingPeriod::ThisWeek : RatingPeriod::AllTime));
    if (isOwn)
        Sharing->Set(ShareStoryContext::Story::PlaceInRanking);
    else
        Sharing->Clear();
    ShowRatings();
    MarkAsDirtyAndResubscribe();
}

void UserRatingContext::Subscribe(const UserReadGuard& user) {
    _isLoaded = false;  // load the ratings again, because the player may have fought since the last time
    _lastFight = _userId == user.Id() ? MailHelper::GetLastFight(user) : DateTime();
    Subscriber.EnableOnNormalized(user);
}

void UserRatingContext::Load() {
    if (_isLoaded || _userId == 0 || !_request->CanSend()) return;
    const auto cmd = New<GetUserRatingsCmd>(_userId, _lastFight);
    cmd->IfOk({this, &UserRatingContext::OnLoaded});
    _request->Send(cmd);
}

void UserRatingContext::OnLoaded(const Ref<GetUserRatingsCmd>& cmd) {
    if (cmd->Request()->Dto != _userId) return;
    _isLoaded = true;
    ShowRatings();
}

/// Shows the player's points and places in the rankings for the selected period.
void UserRatingContext::ShowRatings() {
    const auto ratings = AppModel::Ratings().GetUserRating(_userId, RatingPeriod{RatingPeriodDropDownItems->Index()});
    auto rows = List<UserRatingRowContext::State>::New();
    const auto add = [&](const char* title, const UserRatingEntity& rating) {
        rows.Add({title, rating.Points, rating.Place + 1});  // places start at 0
    };
    if (ratings) {
        add("forms-userInfo-rating-attack", ratings->AttackerRating);
        add("forms-userInfo-rating-defence", ratings->DefenderRating);
        add("forms-userInfo-rating-robbery", ratings->RobberRating);
        add("forms-userInfo-rating-raids", ratings->RaidsRating);
        if (Features()->FutureCity->Enabled) add("forms-userInfo-rating-futureRaids", ratings->FutureRaidsRating);
    }
    Ratings->Set(rows);
}

void SimpleUserProfileContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.Enable(user.Vip().VipLevelChanged);
    Subscriber.Enable(user.Sector().OnUserInfoChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Counts the ids in both lists together. An id that is in both lists counts only once.
static int32_t CountOf(const List<int64_t>& first, const List<int64_t>& second) {
    auto ids = HashSet<int64_t>::New();
    for (const auto& list : {first, second})
        if (list)
            for (const auto id : list) ids.Add(id);
    return ids.Count();
}

/// Shows the player's own profile: for example the name, the VIP status, the number of allies and enemies, and the
/// bonuses of the hero.
void SimpleUserProfileContext::Refresh(const UserReadGuard& user) {
    const auto note = AppModel::UserNotes()[user.Id()];
    UserNote->Set(note);
    Level.Set(user.Experience().Level());
    const auto& flag = user.Sector().CountryCode();
    FlagCode.Set(String::IsNullOrEmpty(flag) ? String("") : flag);
    ShowFlag.Set(StaticData::Current()->CountryInfosData != nullptr);
    const auto rank = user.Alliance().UserRankId();
    RankString.Set(rank ? AllianceInfoHelper::GetRankName(*rank) : String(""));
    IsVipEnabled.Set(Features()->VipEnabled && user.Vip().VipLevel() > 0);
    VipLevel.Set(user.Vip().VipLevel());
    VipPoints.Set(user.Vip().VipPoints());
    const auto& known = user.KnownUsers();
    const auto enemies = known.EnemyUserData();
    // The allies are friends from the social network, and players who have received help from this player. Somebody can
    // be both, but counts only once. The enemies are in two lists, too.
    Allies.Set(CountOf(known.FriendUserIds(), known.MateUserIds()));
    Enemies.Set(CountOf(known.ClanEnemyUserIds(),
                        enemies ? enemies.Select([](const auto& enemy) { return enemy->UserId; }) : nullptr));
    Bonuses->Set(ProfileHelper::GetCharacterBonuses(user.Character().GetCurrentCharacter()));
    RatingBlock->Set(user.Id());
    const auto clusters = AppModel::Auth().GetClusters();
    HasServers.Set(clusters && clusters.Count() > 1);  // a cluster is a game world
    ServerInfo->Set();
    RefreshOnNormalized(user);
}

/// Updates the remaining time of the VIP status, and of the effect that reduces the upkeep of troops.
void SimpleUserProfileContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto state = user.Vip().ActiveState();
    const auto remainingTime = state ? state->EndTime - AppModel::ServerTime().UtcNow() : TimeSpan();
    VipStatusActive.Set(remainingTime > TimeSpan());
    VipActiveTime.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::ThreeValues));
    const auto upkeepBoosts = user.ConstructionData()->GetActiveConsumptionBonusBoosts(BoostSource::BlackMarketItem);
    MoneyBonusTime.Set(upkeepBoosts.IsNullOrEmpty()
                           ? String("")
                           : FormatHelper::GetDateTimeString(upkeepBoosts[0]->Until - user.Normalization().Time(),
                                                             DateFormatModes::ThreeValues));
}

void SimpleUserProfileContext::ChangeName() { AppViewModel::Popups()->Open(PopupType::ChangeNamePopup); }
void SimpleUserProfileContext::OnSelectAvatar() {
    if (StaticData::Current()->AvatarInfosData)
        AppViewModel::Popups()->Open(PopupType::SelectAvatarPopup);
    else
        AppViewModel::Forms()->Open(FormType::ChooseCharacterForm);
}

void SimpleUserProfileContext::OnOpenFlagSelector() { AppViewModel::Popups()->Open(PopupType::FlagSelectionPopup); }

/// Shows a player's base on the map.
static void GoToOnMap(int64_t userId) {
    const auto note = AppModel::UserNotes()[userId];
    if (!note || !note->MapPos) return ShowMessage("controls-messageBox-playerIsNotOnMap");
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMap(note);
}

void SimpleUserProfileContext::OnGoToOnMap() { GoToOnMap(AppModel::UserId()); }

void HeroBadgeContext::Refresh(const UserReadGuard& user) { UserNote->Set(AppModel::UserNotes()[user.Id()]); }

/// Opens the tab that `TabNavigation` contains, or the tab with the hero's items if it contains none. The server can
/// disable the tabs with the items and with the wisdom skills. If the tab is disabled, opens the profile instead.
void UserInfoContext::Initialize(const UserReadGuard&) {
    const auto features = Features();
    InventoryEnabled.Set(features->Inventory->Enabled);
    TitleText.SetLocalizedValue(InventoryEnabled ? "forms-currentUserInfo-title" : "forms-userInfo-title");
    IsWisdomAvailable.Set(features->WisdomSkills->Enabled);
    const Tab requestedTab{TabNavigation && !TabNavigation->IsEmpty() ? TabNavigation->CurrentIndex()
                                                                      : static_cast<int32_t>(Tab::Inventory)};
    const bool isAvailable =
        (requestedTab == Tab::Inventory && InventoryEnabled) || (requestedTab == Tab::Wisdom && IsWisdomAvailable);
    Tabs->SetTab(isAvailable ? requestedTab : Tab::Profile);
}

void UserInfoContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Wisdom().OnChanged); }
void UserInfoContext::Refresh(const UserReadGuard& user) {
    IsNewMastery.Set(WisdomHelper::HasNewWisdomSkill(user));
    WisdomSale.Set(IsWisdomAvailable && WisdomHelper::HasDiscount(user) ? Features()->WisdomSkills->Discount : 0);
}

void AnotherUserProfileContext::Set(int64_t userId) {
    if (userId == _userId) return;
    _userId = userId;
    MarkAsDirtyAndResubscribe();
}

void AnotherUserProfileContext::Subscribe(const UserReadGuard&) {
    FollowNote(Subscriber, AppModel::UserNotes(), _userId);
}

/// Shows the public data of another player: a picture of the player's base (called `Sector` here), the rank in the
/// alliance, the flag and the places in the rankings.
void AnotherUserProfileContext::Refresh(const UserReadGuard& user) {
    if (_userId == 0) return;  // no player was set yet
    UserNote->Set(_userId);
    Ratings->Set(_userId);
    const auto note = AppModel::UserNotes()[_userId];
    constexpr int32_t NoSkin = -1;
    SectorSkinId.Set(note ? GlobalMapSectorsHelper::GetSectorFullSkinId(user, note) : NoSkin);
    RankString.Set(note && note->AllianceRankId ? AllianceInfoHelper::GetRankName(*note->AllianceRankId) : String(""));
    IsFutureCityOpened.Set(note && note->FutureCityAvailable);
    String flag;
    if (note && StaticData::Current()->CountryInfosData)
        flag = _userId == user.Id() ? user.Sector().CountryCode() : note->CountryCode;
    FlagCode.Set(String::IsNullOrEmpty(flag) ? String("") : flag);
}

void AnotherUserProfileContext::OnGoToOnMap() { GoToOnMap(_userId); }

void AnotherUserProfileContext::OnWriteMessage() { AppViewModel::Forms()->Open(New<MailDialogState>(_userId)); }

void AnotherUserInfoContext::Initialize(const UserReadGuard&) {
    UserGameDataEnabled.Set(Features()->Inventory->Enabled);
    TitleText.SetLocalizedValue(UserGameDataEnabled ? "forms-anotherUserInfo-title" : "forms-userInfo-title");
    Tabs->SetTab(UserGameDataEnabled ? Tab::UserCharacter : Tab::UserProfile);
}

void AnotherUserInfoContext::Refresh(const UserReadGuard&) {
    Profile->Set(CurrentState->UserId);
    CharacterInventory->Set(CurrentState->UserId);
}

}
