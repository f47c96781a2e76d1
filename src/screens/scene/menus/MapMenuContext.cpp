#include "screens/scene/menus/MapMenuContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberCommands.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/MineCommands.h"
#include "model/map/MineKindId.h"
#include "model/map/NoteCommands.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/alliance/AllianceFlagsHelper.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/alliance/AllianceHelper.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/controls/FollowNote.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/sending/SendingRules.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AttackRequestContext, Context,
    FIELD(ShowAddRequestButton), FIELD(HasRequest), FIELD(CanCreateRequests), METHOD(OnAddRequest))
VANTREL_TYPE(GlobalMapSectorMenuContext, PopupContextRefreshableBase,
    FIELD(User), FIELD(Request), FIELD(RobberiesAvailable), FIELD(MissilesAvailable), FIELD(InviteToAlliance),
    FIELD(EnableInvitationButton), FIELD(CanSendResources), FIELD(CanAttackUser), FIELD(CanSendReinforcements),
    FIELD(ShowMissile), FIELD(ShowMissileAtAlly), FIELD(ShowReconButtonGlow), FIELD(HasActiveSkin), FIELD(SkinTypeId),
    FIELD(SkinName), FIELD(FlagCode), METHOD(OnRobbery), METHOD(OnMissile), METHOD(OnIntelligence),
    METHOD(OnReinforcement), METHOD(OnOpenDialogClick), METHOD(OnInviteUserClick), METHOD(OnOpenPersonalPage),
    METHOD(OpenSkinInfo), METHOD(OnOpenNotes), METHOD(SendResources), METHOD(ClosePopup))
VANTREL_TYPE(GlobalMapAllianceSectorMenuContext, PopupContextRefreshableBase, VANTREL_ALLIANCE_SECTOR_MENU_MEMBERS)
VANTREL_TYPE(GlobalMapAllianceCityMenuContext, GlobalMapAllianceSectorMenuContext,
    FIELD(AvatarIndex), FIELD(Effects), FIELD(EarnedPointsValue), FIELD(InfoBlock), FIELD(TimeCoolOff),
    METHOD(OnClickPoints),
    METHOD(OpenEffectsPopup))
VANTREL_TYPE(GlobalMapTowerMenuContext, GlobalMapAllianceSectorMenuContext)
VANTREL_TYPE(GlobalMapLocationMenuContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(MapPos), FIELD(Level), FIELD(MineTypeIndex), FIELD(ResourceCapacity), FIELD(RemainingPart),
    FIELD(ExpireTime), FIELD(OccupantName), FIELD(OccupantAllianceName), FIELD(IsOccupied), FIELD(IsUserOwner),
    FIELD(Avatar), FIELD(ProductionSpeed), FIELD(LocationState), FIELD(LocationProgress), METHOD(CollectMineResources),
    METHOD(OnAttack), METHOD(OnRaid), METHOD(OnReinforcement), METHOD(OnIntelligence), METHOD(OnCollect),
    METHOD(ClosePopup))
VANTREL_TYPE(GlobalMapRaidLocationMenuContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(MapPos), FIELD(Status), FIELD(Description), FIELD(Level), FIELD(LocationTypeIndex),
    FIELD(TextureName), FIELD(IsSideMission), FIELD(IsTooStrong), FIELD(RewardCollection), METHOD(OnActionClicked),
    METHOD(OnTrainClick), METHOD(ClosePopup))
VANTREL_TYPE(GlobalMapMonsterLocationMenuContext, PopupContextRefreshableBase,
    FIELD(Level), FIELD(MaxHP), FIELD(CurrentHP), FIELD(Health), FIELD(MonsterHitPrice),
    FIELD(MonsterName), FIELD(MapPos), FIELD(Avatar), METHOD(OnAttackClick), METHOD(ClosePopup))

/// Shows how many attacks of one type the player can still start. If `count` is 0, shows the time until `next`, when
/// the next attack is possible.
static void ShowCounter(const UserReadGuard& user, StringProperty& text, int32_t count, std::optional<DateTime> next) {
    constexpr TimeSpan Unknown(-1);
    const auto waitingTime = next ? *next - user.Normalization().Time() : Unknown;
    if (count == 0 && waitingTime >= TimeSpan())
        text.SetLocalizedValue("controls-globalMapMenu-nextIn",
                               FormatHelper::GetDateTimeString(waitingTime, DateFormatModes::Short));
    else
        text.SetLocalizedValue("controls-globalMapMenu-left", count);
}

/// Arguments for `TroopsFilterSettings`: the ids of the march and of the joint attack to which the troops belong. Both
/// are empty, because the menus of the map only send new troops.
static constexpr std::nullopt_t NoUnit = std::nullopt, NoJointAttack = std::nullopt;

/// Returns the parameters for the screen that sends troops to the object whose menu is open. For a missile strike, that
/// screen lists only missiles.
static Ref<TroopsSendingState> SendingState(TroopsFilterSettings settings) {
    const auto category = settings.OrderId == TroopsOrderId::MissileStrike
                              ? TroopsFilterCategories::ThisUserMissilesInSector
                              : TroopsFilterCategories::ThisUserAll;
    const auto state = New<TroopsSendingState>(std::move(settings), category);
    state->FromGlobalMap = true;
    return state;
}

/// Shows whether the player can ask the alliance to attack this target, and whether somebody has already asked.
void AttackRequestContext::Set(const UserReadGuard& user, AllianceHelpRequestTypeId type, int64_t targetId,
                               bool canAttack) {
    _type = type;
    _targetId = targetId;
    const auto& help = user.Alliance().Help();
    ShowAddRequestButton.Set(help.IsEnabled() && !help.IsTargetInOwnAlliance(type, targetId));
    // In the list of requests, towers and cities have negative ids, so that these differ from the ids of players.
    const int64_t requestedId = type == AllianceHelpRequestTypeId::AttackSector ? targetId : -targetId;
    HasRequest.Set(help.GetAttackRequestsCount(requestedId) > 0);
    CanCreateRequests.Set(canAttack && help.CanCreateNewRequest(type, targetId));
}

void AttackRequestContext::OnAddRequest() {
    Asking.Raise();
    AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(_type, _targetId);
}

// Bases.

GlobalMapSectorMenuContext::GlobalMapSectorMenuContext() {
    User->AvatarContext->AllianceEmblem->AllianceInfoOpening.Subscribe({this, &GlobalMapSectorMenuContext::ClosePopup});
    Request->Asking.Subscribe({this, &GlobalMapSectorMenuContext::ClosePopup});
}

/// Closes the menu. If a quest has led the player here, the game stops pointing to the quest's goal.
void GlobalMapSectorMenuContext::ClosePopup() {
    QuestsUtils::Hints().LastTappedQuest = QuestHints::NoQuest;
    GlobalMapMenuContext::ClosePopup();
}

Ref<UserNote> GlobalMapSectorMenuContext::Find(const UserReadGuard&) const {
    return Ref(const_cast<UserNote*>(AppModel::UserNotes()[Note()->Id].Get()));
}

void GlobalMapSectorMenuContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    FollowNote(Subscriber, AppModel::UserNotes(), Note()->Id);
}

/// Updates the menu of another player's base. It shows the owner of the base and the buttons for the possible
/// actions. You can send resources only to members of your own alliance, and can't attack them.
void GlobalMapSectorMenuContext::OnRefresh(const UserReadGuard& user) {
    const auto& note = *Note();
    User->Set(Note());
    const bool isAlly = note.AllianceId && note.AllianceId == user.Alliance().UserAllianceId();
    const auto features = Features();
    CanAttackUser.Set(!isAlly && user.Units().CanAttack(Note()));
    // On some servers, the player can send reinforcements only within the alliance.
    CanSendReinforcements.Set(isAlly || !features->Unit->NonAllianceUsersReinforcementsLimit);
    // Only hidden missiles can hit allies, so the menu of an ally has another button for missiles.
    ShowMissile.Set(!isAlly && features->Shop->TacticalUnitsEnabled);
    ShowMissileAtAlly.Set(isAlly && features->Shop->TacticalUnitsEnabled);
    CanSendResources.Set(isAlly);
    InviteToAlliance.Set(!isAlly);
    EnableInvitationButton.Set(AllianceHelper::CheckCanInviteToAlliance(user, note.Id, note.Level) ==
                               LockInviteReasons::None);
    FlagCode.Set(StaticData::Current()->CountryInfosData ? note.CountryCode : String(""));
    // The glow reminds the player to scout before an attack. It is off while a quest points to another button.
    ShowReconButtonGlow.Set(CanAttackUser && QuestsUtils::Hints().LastTappedQuest == QuestHints::NoQuest);
    SkinTypeId.Set(GlobalMapSectorsHelper::GetSectorFullSkinId(user, Note()));
    HasActiveSkin.Set(note.HasEffect(EffectTypeId::TemporarySectorSkin, user.Normalization().Time()));
    const auto skin = HasActiveSkin ? StaticData::GetSectorSkinType(note.SectorSkinId) : nullptr;
    SkinName.Set(skin ? LocalizedText::TextOf(skin->NameLocalized) : String(""));
    Request->Set(user, AllianceHelpRequestTypeId::AttackSector, note.Id, CanAttackUser);
    RefreshOnNormalized(user);
}

void GlobalMapSectorMenuContext::RefreshOnNormalized(const UserReadGuard& user) {
    ShowCounter(user, RobberiesAvailable, user.Units().RobberyCounter(), user.Units().NextAvailableRobberyDate());
    ShowCounter(user, MissilesAvailable, user.Units().MissileStrikesCounter(),
                user.Units().NextAvailableMissileStrikeDate());
}

static Ref<TroopsSendingState> StateAgainst(const UserNote& player, TroopsOrderId order) {
    return SendingState(TroopsFilterSettings::ThisUserOnSectorOrLocation(player.Id, NoUnit, order));
}

void GlobalMapSectorMenuContext::OnRobbery() {
    ClosePopup();
    TroopsSendingHelper::CheckAndOpenRobbery(Note(), StateAgainst(*Note(), TroopsOrderId::Robbery));
}

void GlobalMapSectorMenuContext::OnMissile() {
    ClosePopup();
    TroopsSendingHelper::CheckAndOpenMissile(Note(), StateAgainst(*Note(), TroopsOrderId::MissileStrike));
}

void GlobalMapSectorMenuContext::OpenTroopsSending(TroopsOrderId order) {
    ClosePopup();
    TroopsSendingHelper::OpenTroopsSending(order, Note(), StateAgainst(*Note(), order));
}

void GlobalMapSectorMenuContext::OnOpenDialogClick() {
    ClosePopup();
    AppViewModel::Forms()->Open(New<MailDialogState>(Note()->Id));
}

/// Invites the base's owner to the player's alliance. If that isn't possible, shows the reason.
void GlobalMapSectorMenuContext::OnInviteUserClick() {
    const auto reason = AllianceHelper::CheckCanInviteToAlliance(AppModel::ReadUser(), Note()->Id, Note()->Level);
    if (reason != LockInviteReasons::None)
        return AppViewModel::Dialogs()->OpenMessageBox(AllianceHelper::LockInviteDescription(reason));
    Do(New<AllianceInviteUserCmd>(Note()->Id), {this, &GlobalMapSectorMenuContext::ClosePopup});
}

void GlobalMapSectorMenuContext::OpenSkinInfo() {
    const auto state = New<TemporarySkinInfoState>();
    state->Note = Note();
    state->IsBuyable = true;
    ClosePopup();  // the menu would cover the screen
    AppViewModel::Forms()->Open(state);
}

void GlobalMapSectorMenuContext::OnOpenNotes() {
    ClosePopup();
    if (User->IsContactsAvailable)
        User->UserContactsContext->OnClick();
    else
        User->OnNoteAddClick();
}

void GlobalMapSectorMenuContext::OnOpenPersonalPage() {
    ClosePopup();
    User->OnAvatarClick();
}

void GlobalMapSectorMenuContext::SendResources() {
    if (SendResourcesHelper::CheckAndOpenSendResources(New<SendResourcesState>(Note()->Id))) ClosePopup();
}

// Towers and cities.

GlobalMapAllianceSectorMenuContext::GlobalMapAllianceSectorMenuContext() {
    AllianceEmblem->AllianceInfoOpening.Subscribe({this, &GlobalMapAllianceSectorMenuContext::ClosePopup});
    Request->Asking.Subscribe({this, &GlobalMapAllianceSectorMenuContext::ClosePopup});
}

Ref<LocationNote> GlobalMapAllianceSectorMenuContext::Find(const UserReadGuard&) const {
    return Ref(const_cast<LocationNote*>(AppModel::LocationNotes()[Note()->Id].Get()));
}

void GlobalMapAllianceSectorMenuContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    FollowNote(Subscriber, AppModel::LocationNotes(), Note()->Id);
    Subscriber.Enable(AppModel::AllianceNotes().NotesChanged);
}

/// Shows the name and the emblem of the alliance that holds the tower or the city, if there is one.
void GlobalMapAllianceSectorMenuContext::ShowOwner() {
    const auto owner = OwnerId();
    const auto alliance = owner ? AppModel::AllianceNotes()[*owner] : nullptr;
    HasOwner.Set(alliance != nullptr);
    OwnerName.Set(alliance ? alliance->Name : String(""));
    AvatarAbr.SetFormat("{0:[*]}", alliance ? alliance->ShortName : String());  // for example "[ABC]"
    if (alliance) AllianceEmblem->Set(alliance->Logo, alliance->Id, alliance->Name);
}

/// Shows a tower or a city, its owner and the actions that are possible there.
void GlobalMapAllianceSectorMenuContext::OnRefresh(const UserReadGuard& user) {
    Name.Set(Note()->Name);
    MapPos.Set(LocationsHelper::GetMapPosString(Note()->MapPos));
    Level.Set(Note()->Level());
    ShowOwner();
    const auto getState = [&, owner = OwnerId()] {
        if (owner && owner == user.Alliance().UserAllianceId()) return ButtonStates::Own;
        // The alliance `Orvandi` belongs to the operator of the game, so nobody can attack it. Hide all buttons.
        const bool isOwnerUntouchable = owner && owner == StaticData::Current()->OrvandiAllianceId;
        return isOwnerUntouchable ? ButtonStates::HideAll : ButtonStates::Foreign;
    };
    const auto state = getState();
    StateIndex.Set(state);
    IsTowersMode.Set(MainSceneManager::Map().IsTowersMode());
    CooperativeAttackAvailable.Set(state == ButtonStates::Foreign &&
                                   CooperativeAttacksHelper::CheckIfUserCanCreateAttack(user));
    const bool hasMissiles = Features()->Shop->TacticalUnitsEnabled;
    CanSendMissiles.Set(hasMissiles && state == ButtonStates::Foreign);
    CanSendMissilesToOwnCity.Set(hasMissiles && state == ButtonStates::Own && Note()->IsCity());
    IsUserContactsEnabled.Set(Features()->UserContact->Enabled);
    UserContactsButton->Set(user, Note()->Id, /*isLocation=*/true);
    // The player can ask the alliance for an attack if the location can be attacked. New cities are protected.
    const bool isSafe =
        state == ButtonStates::HideAll ||
        (Note()->IsCity() && AppModel::LocationNotes().IsAllianceCitiesUnderNoviceProtection({Note()->Id}));
    Request->Set(user, RequestType(), Note()->Id, !isSafe);
    if (state == ButtonStates::HideAll) Request->ShowAddRequestButton.Set(false);
    RefreshOnNormalized(user);
}

/// Updates how many joint attacks and missile strikes the player has left. If the player can't start joint attacks,
/// their button is hidden and needs no text.
void GlobalMapAllianceSectorMenuContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& joint = user.Alliance().CooperativeAttack();
    if (CooperativeAttackAvailable)
        ShowCounter(user, CooperativeAttacksAvailable, joint.GetAvailableAttacksCount(),
                    joint.NextAvailableAttackDate());
    ShowCounter(user, MissilesAvailable, user.Units().MissileStrikesCounter(),
                user.Units().NextAvailableMissileStrikeDate());
}

void GlobalMapAllianceSectorMenuContext::OnGlobalMapClicked() {
    ClosePopup();
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMap(MapPosStruct(Note()->MapPos),
                                         IsTowersMode ? GlobalMapStates::Normal : GlobalMapStates::Towers);
}

void GlobalMapAllianceSectorMenuContext::OnAllianceBuildingClicked() {
    ClosePopup();
    Embassy::Open(IsOwn() ? EmbassyTab::AllianceInfo : EmbassyTab::Alliances);
}

/// Starts a joint attack. If another member of the alliance already prepares one against this target, first asks
/// whether to show that attack instead, because only the first of the two attacks can capture the place.
void GlobalMapAllianceSectorMenuContext::OnCooperativeAttackClicked() {
    const auto user = AppModel::ReadUser();
    const int64_t targetId = LocationNoteManager::TargetIdOf(Note()->Id);
    const auto attackOfAlly = user.Alliance().CooperativeAttack().GetAllianceCooperativeAttacks().FirstOrDefault(
        [&](const Ref<AllianceCooperativeAttack>& attack) {
            return attack->TargetSectorId == targetId && attack->InitiatorUserId != user.Id() &&
                   attack->DepartureTime > user.Normalization().Time();
        });
    const Action<> start(this, &GlobalMapAllianceSectorMenuContext::StartJointAttack);
    if (!attackOfAlly) return start();
    const auto initiator = AppModel::UserNotes()[attackOfAlly->InitiatorUserId];
    const auto question = Choice(Localized("controls-globalMapAllianceMenu-jointAttackOfAlly",
                                           initiator ? initiator->SectorName : Localized("common-unknown")),
                                 Localized("controls-globalMapAllianceMenu-showAttackOfAlly"),
                                 Localized("controls-globalMapAllianceMenu-startAnotherAttack"));
    const auto show = [self = Ref(this), attack = UserRef(user, attackOfAlly)] {
        self->ClosePopup();
        AppViewModel::Forms()->Open(New<JointAttackDetailsState>(attack));
    };
    vantrel::Ask(question, show, start);
}

/// Starts a joint attack. If the player can't create one now, shows the reason.
void GlobalMapAllianceSectorMenuContext::StartJointAttack() {
    if (const auto alert = CooperativeAttacksHelper::GetCreationAlert(AppModel::ReadUser()); !alert.IsNull())
        return AppViewModel::Dialogs()->OpenMessageBox(alert);
    SendIfAllowed(TroopsOrderId::Attack, /*isJoint=*/true);
}

void GlobalMapAllianceSectorMenuContext::SendIfAllowed(TroopsOrderId order, bool isJoint) {
    const TroopsSendingHelper::ChecksInfo info{.CityNote = Note(),
                                               .CheckList = TroopsSendingHelper::ChecksFor(*Note(), order),
                                               .AllianceId = OwnerId().value_or(0)};
    TroopsSendingHelper::CheckAndRun(info, [self = Ref(this), order, isJoint] { self->Send(order, isJoint); });
}

/// Opens the screen for sending troops, or the screen for creating a joint attack. If the player's base isn't on the
/// map, or if no missile strike is possible now, only shows a message.
void GlobalMapAllianceSectorMenuContext::Send(TroopsOrderId order, bool isJoint) {
    ClosePopup();
    if (!AppModel::IsActive() || !TroopsSendingHelper::IfUserOnMap()) return;
    const int64_t target = LocationNoteManager::TargetIdOf(Note()->Id);
    if (order == TroopsOrderId::MissileStrike && !TroopsSendingHelper::CheckMissileStrikeAvailable(IsOwn())) return;
    if (!isJoint)
        return TroopsSendingHelper::Open(
            SendingState(TroopsFilterSettings::ThisUserOnSectorOrLocation(target, NoUnit, order)));
    AppViewModel::Forms()->Open(FormType::CreateCooperativeAttackForm,
                                SendingState(TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), target, NoUnit,
                                                                                     NoJointAttack, order)));
}

/// Opens the screen of the player's own city. Members on probation see a message instead.
void GlobalMapAllianceCityMenuContext::OnEnter() {
    TroopsSendingHelper::CheckAndRun({.CheckList = {TroopsSendingHelper::Checks::IsTrial}}, [self = Ref(this)] {
        self->ClosePopup();
        AppViewModel::Forms()->Open(FormType::AllianceCityInfoForm);
    });
}

void GlobalMapAllianceCityMenuContext::OnClickPoints() {
    if (!OwnerId()) return;
    ClosePopup();
    AppViewModel::Forms()->Open(FormType::AnotherClanFlagsForm, New<AllianceFormState>(*OwnerId()));
}

std::optional<int64_t> GlobalMapAllianceCityMenuContext::OwnerId() const {
    return Note()->CityInfo ? Note()->CityInfo->AllianceId : std::nullopt;
}
AllianceHelpRequestTypeId GlobalMapAllianceCityMenuContext::RequestType() const {
    return AllianceHelpRequestTypeId::AttackAllianceCity;
}

void GlobalMapAllianceCityMenuContext::Initialize(const UserReadGuard&) {
    // Request the city's data again, because its flags may have changed since the map was loaded.
    New<GetLocationNotesCmd>(List<int64_t>{Note()->Id})->DisableErrorPopup()->Execute();
}

void GlobalMapAllianceCityMenuContext::OnRefresh(const UserReadGuard& user) {
    GlobalMapAllianceSectorMenuContext::OnRefresh(user);
    if (Note()->CityInfo) AvatarIndex.Set(AllianceCityHelper::GetCityStateIndex(user, Note()));
    Effects->Set(user, OwnerId());
}

/// Updates the information about the city's flags. Alliances capture flags from each other's cities, and get points for
/// them in a tournament. After a capture, an alliance must wait before it can capture flags here again.
void GlobalMapAllianceCityMenuContext::RefreshOnNormalized(const UserReadGuard& user) {
    GlobalMapAllianceSectorMenuContext::RefreshOnNormalized(user);
    const auto& tactics = user.Alliance().Tactics();
    const Ref<const LocationNote> city = Note();
    const auto expiration = tactics.GetCooloffExpiration(city);
    const auto waitingTime = expiration ? *expiration - AppModel::ServerTime().UtcNow() : TimeSpan();
    TimeCoolOff.Set(FormatHelper::TimeLeft(waitingTime, DateFormatModes::Full));
    EarnedPointsValue.Set(AllianceFlagsHelper::IsInTournament(user, city)
                              ? FormatHelper::FormatNumber(tactics.GetTournamentPoints(city, {}))
                              : String(""));
    InfoBlock.Set(AllianceFlagsHelper::GetAlert(user, city));
}

void GlobalMapAllianceCityMenuContext::OpenEffectsPopup() {
    Effects->OpenEffectsPopup();
    ClosePopup();
}

std::optional<int64_t> GlobalMapTowerMenuContext::OwnerId() const { return Note()->OccupantAllianceId; }
AllianceHelpRequestTypeId GlobalMapTowerMenuContext::RequestType() const {
    return AllianceHelpRequestTypeId::AttackTower;
}

/// Opens the screen of the tower.
void GlobalMapTowerMenuContext::OnEnter() {
    ClosePopup();
    BlockScreenDuring(New<GetOwnLocationsCmd>(List<int64_t>{Note()->Id}))
        ->IfOk([id = Note()->Id] {
            const auto user = AppModel::ReadUser();
            const UserRef tower(user, user.Locations()[id]);
            AppViewModel::Forms()->Open(New<TowerInfoState>(tower));
        })
        ->Execute();
}

// Mines.

GlobalMapLocationMenuContext::GlobalMapLocationMenuContext() {
    Avatar->AllianceEmblem->AllianceInfoOpening.Subscribe({this, &GlobalMapLocationMenuContext::ClosePopup});
}

Ref<LocationNote> GlobalMapLocationMenuContext::Find(const UserReadGuard&) const {
    return Ref(const_cast<LocationNote*>(AppModel::LocationNotes()[Note()->Id].Get()));
}

void GlobalMapLocationMenuContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.EnableForUnits(user);
    FollowNote(Subscriber, AppModel::LocationNotes(), Note()->Id);
    Subscriber.Enable(AppModel::AllianceNotes().NotesChanged);
}

/// Returns how much the mine produces per hour. A dynamic mine produces nothing itself: the player's troops mine its
/// resources, so the result is their speed, or 0 if the player has no troops there.
double GlobalMapLocationMenuContext::GetSpeed(const UserReadGuard& user) const {
    if (!Note()->IsDynamicMine()) return AppModel::LocationNotes().GetMineResourcePerHour(*Note());
    const auto mine = _mineDetails.Get(user);
    return mine ? mine->GameData->MineData->DynamicMineData->MiningSpeed : 0;
}

/// Shows the resources of a mine and the player who occupies it. The menu also opens for locations that aren't mines.
/// For them, it shows only a name and a picture.
void GlobalMapLocationMenuContext::OnRefresh(const UserReadGuard& user) {
    const auto& note = *Note();
    Name.Set(LocationsHelper::GetLocationName(Note()));
    MapPos.Set(LocationsHelper::GetMapPosString(note.MapPos));
    if (!note.IsMine()) return void(MineTypeIndex.Set(MineKindId::Artifact));
    _mineDetails.Set(user, user.Locations()[note.Id]);
    LocationProgress->Set(_mineDetails);
    const auto type = StaticData::Current()->MineData->GetMineType(note.MineInfo->TypeId);
    Level.Set(type->Level);
    // Mines with biochips have a different picture for each level. `Biochips` is the last kind, so the next numbers are
    // free for the pictures of higher levels.
    MineTypeIndex.Set(static_cast<int32_t>(type->Kind()) +
                      (type->Kind() == MineKindId::Biochips ? type->Level - 1 : 0));

    const auto occupant = note.OccupantUserId ? AppModel::UserNotes()[*note.OccupantUserId] : nullptr;
    IsOccupied.Set(note.OccupantUserId.has_value());
    IsUserOwner.Set(note.OccupantUserId == AppModel::UserId());
    const bool isAlly = occupant && occupant->AllianceId && occupant->AllianceId == user.Alliance().UserAllianceId();
    const auto getState = [&] {
        if (!IsOccupied) return States::Free;
        if (IsUserOwner) return States::CapturedByCurrentUser;
        return isAlly ? States::CapturedByFriend : States::CapturedByEnemy;
    };
    LocationState.Set(getState());
    if (occupant) {
        Avatar->Set(user, occupant);
        OccupantName.SetFormat("{0} {1}", Localized("controls-globalMapLocationMenu-occupiedByPlayer"),
                               occupant->SectorName);
        const auto alliance = occupant->AllianceId ? AppModel::AllianceNotes()[*occupant->AllianceId] : nullptr;
        OccupantAllianceName.Set(
            alliance ? Format("{0} {1:[*] }{2}", Localized("controls-globalMapLocationMenu-occupantAlliance"),
                              alliance->ShortName, alliance->Name)
                     : String(""));
    } else {
        OccupantName.Set("");
        OccupantAllianceName.Set("");
    }
    if (IsUserOwner)
        ProductionSpeed.SetFormat("{0} {1}", FormatHelper::Amount(RoundUp(GetSpeed(user))),
                                  Localized("forms-commandCenter-locationsMeasureUnitsPerHour"));
    RefreshOnNormalized(user);
}

/// Updates the remaining time and the remaining resources of the mine. Closes the menu if the mine is exhausted.
void GlobalMapLocationMenuContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& note = *Note();
    if (!note.IsMine()) return;
    const auto remainingTime = AppModel::LocationNotes().GetLeftMineStopTime(note);
    ExpireTime.Set(remainingTime ? FormatHelper::GetDateTimeString(*remainingTime, DateFormatModes::ThreeValues)
                                 : String(""));
    const auto remainingResources = note.IsDynamicMine() ? LocationsHelper::GetMineResourcesCount(Note())
                                                : AppModel::LocationNotes().GetMineRemainingResources(note);
    ResourceCapacity.SetFormat("{0} / {1}", FormatHelper::Amount(RoundHalfToEven(remainingResources)),
                               FormatHelper::Amount(note.MineInfo->ResourceTotal));
    RemainingPart.Set(static_cast<float>(remainingResources / std::max<double>(note.MineInfo->ResourceTotal, 1)));
    if (IsExhausted(user, remainingTime)) ClosePopup();
}

/// Returns true if the menu must close because nothing more can be mined here. This is only possible in dynamic mines:
/// - A mine that nobody occupies disappears after some time. `remainingTime` is the time until then.
/// - The player's troops stop if the mine is empty or if they can't carry more.
bool GlobalMapLocationMenuContext::IsExhausted(const UserReadGuard& user, std::optional<TimeSpan> remainingTime) const {
    if (!Note()->IsDynamicMine()) return false;
    if (!IsOccupied) return remainingTime && *remainingTime <= TimeSpan();
    const auto mine = IsUserOwner ? _mineDetails.Get(user) : nullptr;
    if (!mine) return false;
    const auto end = user.Locations().GetDynamicMineCollectionStopTime(*mine);
    return !end || *end <= AppModel::ServerTime().UtcNow();  // `end` is null if no troops are mining
}

/// Opens the screen for sending troops to this mine. If the player's level is too low or the player's base isn't on the
/// map, shows a message instead.
void GlobalMapLocationMenuContext::DoAction(TroopsOrderId order) {
    if (!LocationsHelper::ValidateMineAttackerLevel(_mineDetails, Note()->Id)) return;
    ClosePopup();
    if (!TroopsSendingHelper::IfUserOnMap()) return;
    const int64_t target = LocationNoteManager::TargetIdOf(Note()->Id);
    const auto state = SendingState(TroopsFilterSettings::ThisUserOnSectorOrLocation(target, NoUnit, order));
    if (Note()->IsDynamicMine()) state->MineInfo = New<DynamicMineInfo>(_mineDetails, Note(), order);
    TroopsSendingHelper::Open(state);
}

void GlobalMapLocationMenuContext::OnCollect() {
    if (const auto collect = LocationsHelper::CollectResourcesFromDynamicMine(Note()->Id))
        Ask(Localized("items-dynamicMine-onSend"), collect, {this, &GlobalMapLocationMenuContext::ClosePopup});
}

/// If the base has no room for all resources, closes the menu and asks the player first.
void GlobalMapLocationMenuContext::CollectMineResources() {
    if (!LocationProgress->AvailableToCollect || _mineDetails.IsNull()) return;
    const auto user = AppModel::ReadUser();
    const auto& mine = *_mineDetails.Get(user);
    const auto collect =
        DoLater(New<CollectMineResourcesCmd>(mine), {this, &GlobalMapLocationMenuContext::MarkAsDirty});
    const bool hasCollected = LocationsHelper::CollectFromMine(mine, collect);
    if (!hasCollected) ClosePopup();  // the player is asked first, and the menu would cover the question
}

// Raid locations.

// The values of `LocationTypeIndex`.
static constexpr int32_t AttackedByPlayer = 0, DefendedByPlayer = 1;

Ref<RaidLocation> GlobalMapRaidLocationMenuContext::Find(const UserReadGuard& user) const {
    return user.Raids().Get(Note()->Id);
}

void GlobalMapRaidLocationMenuContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged,
                      [id = Note()->Id](const Ref<RaidLocation>& raid) { return raid->Id == id; });
    Subscriber.EnableForUnits(user);  // the status depends on the troops at the base
}

/// Shows a raid location with its garrison and its reward. Closes the menu if the location was defeated, or if it has
/// disappeared because the player has got new raid locations.
void GlobalMapRaidLocationMenuContext::OnRefresh(const UserReadGuard& user) {
    const auto& raid = *Note();
    const bool wasDefeated = raid.Closed;
    if (wasDefeated || !Find(user)) return ClosePopup();
    const auto type = raid.Type();
    if (!type) return;
    Name.Set(LocalizedText::TextOf(type->Name));
    Level.Set(raid.Level);
    MapPos.Set(LocationsHelper::GetMapPosString(raid.MapPos));
    const auto outlook = RaidOutlook::Get(user, raid);
    Status.Set(LocationsHelper::GetGarrisonText(raid, outlook));
    IsTooStrong.Set(outlook.Strength == RaidOutlook::TooStrong);
    LocationTypeIndex.Set(type->IsAttacking() ? AttackedByPlayer : DefendedByPlayer);
    TextureName.Set(RaidLocationTypeIdExtension::GetRaidLocationSpriteName(raid));
    IsSideMission.Set(raid.IsStoryLocation());
    if (type->IsFutureLocation())
        Description.SetLocalizedValue("controls-globalMapFutureRaidLocationMenu-description");
    else
        Description.SetLocalizedValue(type->IsAttacking() ? "controls-globalMapraidLocationMenu-description"
                                                          : "controls-globalMapraidLocationMenu-descriptionDefence");
    if (const auto reward = LocationsHelper::GetStoryReward(raid))
        RewardCollection->Set(TrophyDataFactory::Get(user, reward));
}

/// Opens the screen for sending troops. They attack the location if `LocationTypeIndex` is `AttackedByPlayer`, and
/// otherwise defend it.
void GlobalMapRaidLocationMenuContext::OnActionClicked() {
    ClosePopup();
    if (!AppModel::IsActive() || !TroopsSendingHelper::IfUserOnMap()) return;
    const auto order = LocationTypeIndex == AttackedByPlayer ? TroopsOrderId::Robbery : TroopsOrderId::Reinforcement;
    TroopsSendingHelper::Open(SendingState(TroopsFilterSettings::OnRaidLocation(Note()->Id, order)));
}

void GlobalMapRaidLocationMenuContext::OnTrainClick() {
    ClosePopup();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
}

// Monsters.

void GlobalMapMonsterLocationMenuContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
}

/// Shows a monster with its health and the price of a hit. Closes the menu if the monster is dead, or if it disappears
/// while the menu is open.
void GlobalMapMonsterLocationMenuContext::OnRefresh(const UserReadGuard& user) {
    const auto& monster = *Note();
    const bool isThere = user.Generals().Monsters().Get(monster.Id) != nullptr;
    const bool wasThere = std::exchange(_isThere, isThere);
    const bool hasDisappeared = wasThere && !isThere;
    if (hasDisappeared || monster.HpLeft < 1) return ClosePopup();
    const auto& data = *StaticData::Current()->MonsterData;
    const auto level = data.GetLevelInfo(monster.Level);
    MapPos.Set(LocationsHelper::GetMapPosString(monster.Position));
    MonsterName.Set(LocalizedText::TextOf(data.MonsterTypes[static_cast<int32_t>(monster.MonsterTypeId)]->MonsterName));
    Level.Set(monster.Level);
    Health.Set(level ? static_cast<float>(monster.HpLeft / level->MonsterHitPoints) : 0);
    MaxHP.Set(level ? static_cast<int32_t>(level->MonsterHitPoints) : 0);
    CurrentHP.Set(static_cast<int32_t>(monster.HpLeft));
    MonsterHitPrice.Set(data.MonsterHitPrice);
    Avatar->Set(Note());
}

void GlobalMapMonsterLocationMenuContext::OnAttackClick() {
    ClosePopup();
    GeneralsHelper::SendGeneralOnMonster(Note()->Id, /*fromGlobalMap=*/true);
}

}
