#pragma once

#include "model/army/TroopsOrderId.h"
#include "model/player/UserRef.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/rewards/TrophyItemContext.h"
#include "screens/scene/map/MapProperties.h"
#include "screens/troops/commandcenter/LocationItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class ExternalSlotNote;
class RaidLocation;
struct TroopsFilterSettings;
enum class AllianceHelpRequestTypeId : int32_t;
enum class FormType : int32_t;
enum class TroopsFilterCategories : int32_t;
enum class TroopsKindId : int32_t;

/// Base class for the menus of objects on the map. A menu shows the data of one object, which is called its note, and
/// updates it.
template <class TNote>
class GlobalMapMenuContext : public PopupContextRefreshable<TNote> {
public:
    void ClosePopup() override { this->CloseImmediately(); }

protected:
    const Ref<TNote>& Note() const noexcept { return this->CurrentState; }
    bool NullableState() const override { return false; }
    /// Returns the current note of the object, or null if it isn't known any more.
    virtual Ref<TNote> Find(const UserReadGuard& user) const { return Note(); }
    virtual void OnRefresh(const UserReadGuard& user) = 0;

private:
    void Refresh(const UserReadGuard& user) final {
        if (auto note = Find(user)) this->CurrentState = std::move(note);
        OnRefresh(user);
    }
};

/// The button for asking the alliance to attack a target.
class AttackRequestContext : public Context {
    VANTREL_OBJECT(AttackRequestContext)
public:
    BoolProperty ShowAddRequestButton;
    /// True if somebody has already asked for this attack.
    BoolProperty HasRequest;
    BoolProperty CanCreateRequests;
    /// Sent when the player taps the button. The listener sends the request or explains why it isn't possible.
    Notice<> Asking;

    /// Updates the button. `canAttack` is true if the target itself can be attacked.
    void Set(const UserReadGuard& user, AllianceHelpRequestTypeId type, int64_t targetId, bool canAttack);
    void OnAddRequest();

private:
    AllianceHelpRequestTypeId _type{};
    int64_t _targetId = 0;
};

/// The menu of another player's base.
class GlobalMapSectorMenuContext : public GlobalMapMenuContext<UserNote> {
    VANTREL_OBJECT(GlobalMapSectorMenuContext)
public:
    GlobalMapSectorMenuContext();

    Child<UserNoteContext> User;
    Child<AttackRequestContext> Request;
    /// The number of possible attacks, or the time until the next one.
    StringProperty RobberiesAvailable, MissilesAvailable;
    BoolProperty InviteToAlliance, EnableInvitationButton;
    BoolProperty CanSendResources;
    BoolProperty CanAttackUser, CanSendReinforcements, ShowMissile;
    /// True if the player can send missiles to this base of an ally. The button is only for hidden missiles, because
    /// other missiles can't hit allies.
    BoolProperty ShowMissileAtAlly;
    /// True if the button for reconnaissance is highlighted. This reminds the player to scout before an attack. It is
    /// off while a quest points to another button.
    BoolProperty ShowReconButtonGlow;
    BoolProperty HasActiveSkin;
    /// The id of the skin, which determines how the base looks on the map.
    IntProperty SkinTypeId;
    StringProperty SkinName;
    StringProperty FlagCode;

    void OnRobbery();
    void OnMissile();
    void OnIntelligence() { OpenTroopsSending(TroopsOrderId::Intelligence); }
    void OnReinforcement() { OpenTroopsSending(TroopsOrderId::Reinforcement); }
    void OnOpenDialogClick();
    void OnInviteUserClick();
    void OnOpenPersonalPage();
    void OpenSkinInfo();
    void OnOpenNotes();
    void SendResources();
    void ClosePopup() override;

protected:
    Ref<UserNote> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void OpenTroopsSending(TroopsOrderId order);
};

/// The menu of a tower or an alliance's city.
class GlobalMapAllianceSectorMenuContext : public GlobalMapMenuContext<LocationNote> {
    VANTREL_OBJECT(GlobalMapAllianceSectorMenuContext)
public:
    /// Determines the visible buttons. `Own`: the player's alliance holds the location. `Foreign`: somebody else holds
    /// it. `HideAll`: the player can't do anything with it.
    VANTREL_NESTED_ENUM(ButtonStates, int32_t, Own = 0, Foreign = 1, HideAll = 2)

    GlobalMapAllianceSectorMenuContext();

    Child<AllianceEmblemContext> AllianceEmblem;
    Child<AttackRequestContext> Request;
    Child<UserContactsButtonContext> UserContactsButton;
    BoolProperty IsUserContactsEnabled;
    StringProperty Name, MapPos;
    IntProperty Level;
    StringProperty OwnerName, AvatarAbr;
    BoolProperty HasOwner;
    BoolProperty CooperativeAttackAvailable;
    BoolProperty CanSendMissiles;
    /// True if this is the city of the player's own alliance. Only hidden missiles can hit it.
    BoolProperty CanSendMissilesToOwnCity;
    StringProperty CooperativeAttacksAvailable, MissilesAvailable;
    IntProperty StateIndex;

    /// True while the map shows the alliances' territory.
    BoolProperty IsTowersMode;

    virtual void OnEnter() = 0;
    /// Switches between the map of bases and the map of towers, and shows this location there.
    void OnGlobalMapClicked();
    void OnAllianceBuildingClicked();
    void OnIntelligenceClicked() { SendIfAllowed(TroopsOrderId::Intelligence); }
    void OnAttackClicked() { SendIfAllowed(AttackOrder()); }
    void OnCooperativeAttackClicked();
    void OnReinforcementClicked() { SendIfAllowed(TroopsOrderId::Reinforcement); }
    void OnMissilesClicked() { SendIfAllowed(TroopsOrderId::MissileStrike); }

protected:
    Ref<LocationNote> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

    virtual std::optional<int64_t> OwnerId() const = 0;
    virtual AllianceHelpRequestTypeId RequestType() const = 0;
    virtual TroopsOrderId AttackOrder() const = 0;
    bool IsOwn() const { return StateIndex == ButtonStates::Own; }

private:
    void ShowOwner();
    /// Sends the troops if the rules allow it. If there is only a warning, the player can still send them.
    void SendIfAllowed(TroopsOrderId order, bool isJoint = false);
    void Send(TroopsOrderId order, bool isJoint);
    void StartJointAttack();
};

#define VANTREL_ALLIANCE_SECTOR_MENU_MEMBERS                                                                           \
    FIELD(AllianceEmblem), FIELD(Request), FIELD(UserContactsButton), FIELD(IsUserContactsEnabled), FIELD(Name),       \
        FIELD(MapPos), FIELD(Level), FIELD(OwnerName), FIELD(AvatarAbr), FIELD(HasOwner),                              \
        FIELD(CooperativeAttackAvailable), FIELD(CanSendMissiles), FIELD(CanSendMissilesToOwnCity),                    \
        FIELD(CooperativeAttacksAvailable), FIELD(MissilesAvailable), FIELD(StateIndex), FIELD(IsTowersMode),          \
        METHOD(OnEnter), METHOD(OnGlobalMapClicked),                                                                   \
        METHOD(OnAllianceBuildingClicked), METHOD(OnIntelligenceClicked), METHOD(OnAttackClicked),                     \
        METHOD(OnCooperativeAttackClicked), METHOD(OnReinforcementClicked), METHOD(OnMissilesClicked),                 \
        METHOD(ClosePopup)

class GlobalMapAllianceCityMenuContext : public GlobalMapAllianceSectorMenuContext {
    VANTREL_OBJECT(GlobalMapAllianceCityMenuContext)
    IntProperty AvatarIndex;  // number of the city's picture
    /// The tactical effects that are active for the city's alliance.
    Child<EffectsSimpleContext> Effects;
    /// The points that the city's flags bring in a tournament. "" if the city doesn't take part.
    StringProperty EarnedPointsValue;
    /// `InfoBlock` is the reason why the player's alliance can't capture flags from this city now. `TimeCoolOff` is the
    /// time until it can.
    StringProperty InfoBlock, TimeCoolOff;

    /// Opens the city. Members on probation aren't allowed to do this.
    void OnEnter() override;
    /// Opens the list of flags that the city's alliance has.
    void OnClickPoints();
    void OpenEffectsPopup();

protected:
    void Initialize(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    std::optional<int64_t> OwnerId() const override;
    AllianceHelpRequestTypeId RequestType() const override;
    TroopsOrderId AttackOrder() const override { return TroopsOrderId::Attack; }
};

class GlobalMapTowerMenuContext : public GlobalMapAllianceSectorMenuContext {
    VANTREL_OBJECT(GlobalMapTowerMenuContext)
    /// Opens the screen of the tower. Before that, loads the details that the player is allowed to see.
    void OnEnter() override;

protected:
    std::optional<int64_t> OwnerId() const override;
    AllianceHelpRequestTypeId RequestType() const override;
    TroopsOrderId AttackOrder() const override { return TroopsOrderId::Occupation; }
};

/// The menu of a mine.
class GlobalMapLocationMenuContext : public GlobalMapMenuContext<LocationNote> {
    VANTREL_OBJECT(GlobalMapLocationMenuContext)
public:
    GlobalMapLocationMenuContext();

    VANTREL_NESTED_ENUM(States, int32_t, Free = 0, CapturedByCurrentUser = 1, CapturedByEnemy = 2, CapturedByFriend = 3)

    StringProperty Name, MapPos;
    IntProperty Level, MineTypeIndex;
    /// The remaining and the total amount of resources.
    StringProperty ResourceCapacity;
    FloatProperty RemainingPart;
    StringProperty ExpireTime;
    StringProperty OccupantName, OccupantAllianceName;
    BoolProperty IsOccupied, IsUserOwner;
    Child<AvatarContext> Avatar;
    StringProperty ProductionSpeed;
    IntProperty LocationState;
    /// Shows how many resources the player's troops have mined.
    Child<LocationProgressContext> LocationProgress;

    void OnAttack() { DoAction(TroopsOrderId::Occupation); }
    void OnRaid() { DoAction(TroopsOrderId::Attack); }
    void OnReinforcement() { DoAction(TroopsOrderId::Reinforcement); }
    void OnIntelligence() { DoAction(TroopsOrderId::Intelligence); }
    /// Sends the troops home with the resources that they have mined.
    void OnCollect();
    /// Collects the resources. The troops stay in the mine.
    void CollectMineResources();

protected:
    Ref<LocationNote> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void DoAction(TroopsOrderId order);
    double GetSpeed(const UserReadGuard& user) const;
    bool IsExhausted(const UserReadGuard& user, std::optional<TimeSpan> remainingTime) const;
    UserRef<Location> _mineDetails;  // null if only the public data are known
};

/// The menu of a raid location, which only this player can see.
class GlobalMapRaidLocationMenuContext : public GlobalMapMenuContext<RaidLocation> {
    VANTREL_OBJECT(GlobalMapRaidLocationMenuContext)
    StringProperty Name, MapPos, Status, Description, TextureName;
    IntProperty Level;
    /// 0: the player attacks the location, 1: the player defends it.
    IntProperty LocationTypeIndex;
    BoolProperty IsSideMission;
    /// True if the troops at the base would lose against the enemies.
    BoolProperty IsTooStrong;
    /// The reward of a side mission.
    Child<ContextList<TrophyItemContext>> RewardCollection;

    void OnActionClicked();
    void OnTrainClick();

protected:
    Ref<RaidLocation> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

/// The menu of a monster that a general can fight.
class GlobalMapMonsterLocationMenuContext : public GlobalMapMenuContext<UserMonster> {
    VANTREL_OBJECT(GlobalMapMonsterLocationMenuContext)
    IntProperty Level, MaxHP, CurrentHP, MonsterHitPrice;
    /// The remaining health, from 0 to 1.
    FloatProperty Health;
    StringProperty MonsterName, MapPos;
    Child<MonsterAvatarContext> Avatar;

    void OnAttackClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;

private:
    bool _isThere = false;
};

}
