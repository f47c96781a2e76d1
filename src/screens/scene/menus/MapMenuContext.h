#pragma once

#include "model/map/TroopsOrderId.h"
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

/// Base of the menus of what stands on the map. Each is opened with the note of that, and follows it.
template <class TNote>
class GlobalMapMenuContext : public PopupContextRefreshable<TNote> {
public:
    void ClosePopup() override { this->Close(true); }

protected:
    const Ref<TNote>& Note() const noexcept { return this->CurrentState; }
    bool NullableState() const override { return false; }
    /// As it is known now; null when it isn't.
    virtual Ref<TNote> Find(const UserReadGuard& user) const { return Note(); }
    virtual void OnRefresh(const UserReadGuard& user) = 0;

private:
    void Refresh(const UserReadGuard& user) final {
        if (auto note = Find(user)) this->CurrentState = std::move(note);
        OnRefresh(user);
    }
};

/// The button that asks the alliance to attack something.
class AttackRequestContext : public SimpleContext {
    VANTREL_OBJECT(AttackRequestContext)
public:
    BoolProperty ShowAddRequestButton;
    /// Somebody has asked already.
    BoolProperty HasRequest;
    BoolProperty CanCreateRequests;
    /// The player asks, or is told why he can't.
    Notice<> Asking;

    /// `canAttack`: what speaks for the target itself.
    void Set(const UserReadGuard& user, AllianceHelpRequestTypeId type, int64_t targetId, bool canAttack);
    void OnAddRequest();

private:
    AllianceHelpRequestTypeId _type{};
    int64_t _targetId = 0;
};

/// Another player's base.
class GlobalMapSectorMenuContext : public GlobalMapMenuContext<UserNote> {
    VANTREL_OBJECT(GlobalMapSectorMenuContext)
public:
    GlobalMapSectorMenuContext();

    Child<UserNoteContext> User;
    Child<AttackRequestContext> Request;
    /// How many there are, or the time until the next one.
    StringProperty RobberiesAvailable, MissilesAvailable;
    BoolProperty IviteToAlliance, EnableInvitationButton;
    BoolProperty Sendresources;
    BoolProperty CanAttackUser, CanSendReinforcements, ShowMissile;
    /// Like `ShowMissile`, but at the base of an ally, whom only hidden missiles can hit.
    BoolProperty ShowMissileAtAlly;
    /// A quest doesn't lead elsewhere: whoever attacks looks first.
    BoolProperty ShowReconButtonGlow;
    BoolProperty HasActiveSkin;
    /// What the base looks like on the map.
    IntProperty SkinTypeId;
    StringProperty SkinName;
    StringProperty FlagCode;

    void OnRobbery();
    void OnMissle();
    void OnIntelligence() { OpenTroopsSending(TroopsOrderId::Intelligence); }
    void OnReinforcement() { OpenTroopsSending(TroopsOrderId::Reinforcement); }
    void OnOpenDialogClick();
    void OnInviteUserClick();
    void OnOpnePersonalPage();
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

/// A tower or an alliance's city.
class GlobalMapAllianceSectorMenuContext : public GlobalMapMenuContext<LocationNote> {
    VANTREL_OBJECT(GlobalMapAllianceSectorMenuContext)
public:
    /// The player's alliance holds it, somebody else, or those against whom nobody can do anything.
    VANTREL_NESTED_ENUM(ButtonStates, int32_t, Own = 0, Foreigh = 1, HideAll = 2)

    GlobalMapAllianceSectorMenuContext();

    Child<AllianceEmblemContext> AllianceEmblem;
    Child<AttackRequestContext> Request;
    Child<UserContactsButtonContext> UserContactsButton;
    BoolProperty IsUserContactsEnebled;
    StringProperty Name, MapPos;
    IntProperty Level;
    StringProperty OwnerName, AvatarAbr;
    BoolProperty HasOwner;
    BoolProperty CooperativeAttackAvailable;
    BoolProperty CanSendMissiles;
    /// The city belongs to the player's alliance, so only hidden missiles can hit it.
    BoolProperty CanSendMissilesToOwnCity;
    StringProperty CooperativeAttacksAvailable, MissilesAvailable;
    IntProperty StateIndex;

    /// The map shows the alliances' territory.
    BoolProperty IsTowersMode;

    virtual void OnEnter() = 0;
    /// To the same place on the other map.
    void OnGlobalMapClicked();
    void OnAllianceBuildingClicked();
    void OnIntelligenceClicked() { Check(TroopsOrderId::Intelligence); }
    void OnAttackClicked() { Check(AttackOrder()); }
    void OnCooperativeAttackClicked();
    void OnReinforcementClicked() { Check(TroopsOrderId::Reinforcement); }
    void OnMissilesClicked() { Check(TroopsOrderId::MissileStrike); }

protected:
    Ref<LocationNote> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

    virtual std::optional<int64_t> OwnerId() const = 0;
    virtual AllianceHelpRequestTypeId RequestType() const = 0;
    virtual TroopsOrderId AttackOrder() const = 0;
    bool IsOwn() const { return StateIndex == static_cast<int32_t>(ButtonStates::Own); }

private:
    /// Sends unless something speaks against it, or the player wants to all the same.
    void Check(TroopsOrderId order, bool isJoint = false);
    void Send(TroopsOrderId order, bool isJoint);
    void StartJointAttack();
};

#define VANTREL_ALLIANCE_SECTOR_MENU_MEMBERS                                                                           \
    FIELD(AllianceEmblem), FIELD(Request), FIELD(UserContactsButton), FIELD(IsUserContactsEnebled), FIELD(Name),       \
        FIELD(MapPos), FIELD(Level), FIELD(OwnerName), FIELD(AvatarAbr), FIELD(HasOwner),                              \
        FIELD(CooperativeAttackAvailable), FIELD(CanSendMissiles), FIELD(CanSendMissilesToOwnCity),                    \
        FIELD(CooperativeAttacksAvailable), FIELD(MissilesAvailable), FIELD(StateIndex), FIELD(IsTowersMode),          \
        METHOD(OnEnter), METHOD(OnGlobalMapClicked),                                                                   \
        METHOD(OnAllianceBuildingClicked), METHOD(OnIntelligenceClicked), METHOD(OnAttackClicked),                     \
        METHOD(OnCooperativeAttackClicked), METHOD(OnReinforcementClicked), METHOD(OnMissilesClicked),                 \
        METHOD(ClosePopup)

class GlobalMapAllianceCityMenuContext : public GlobalMapAllianceSectorMenuContext {
    VANTREL_OBJECT(GlobalMapAllianceCityMenuContext)
    IntProperty AvatarIndex;  // how it looks
    /// Of tactics on its alliance.
    Child<EffectsSimpleContext> Effects;
    /// What its flags are worth in a tournament; "" when it isn't in one.
    StringProperty EarnedPointsValue;
    /// Why the player's alliance can get none of them, and until when.
    StringProperty InfoBlock, TimeCoolOff;

    /// Not for those on probation.
    void OnEnter() override;
    /// To the flags that its alliance has.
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
    /// Fetches what the player may see of it.
    void OnEnter() override;

protected:
    std::optional<int64_t> OwnerId() const override;
    AllianceHelpRequestTypeId RequestType() const override;
    TroopsOrderId AttackOrder() const override { return TroopsOrderId::Occupation; }
};

/// A mine.
class GlobalMapLocationMenuContext : public GlobalMapMenuContext<LocationNote> {
    VANTREL_OBJECT(GlobalMapLocationMenuContext)
public:
    GlobalMapLocationMenuContext();

    VANTREL_NESTED_ENUM(States, int32_t, Free = 0, CapturedByCurrentUser = 1, CapturedByEnemy = 2, CapturedByFriend = 3)

    StringProperty Name, MapPos;
    IntProperty Level, MineTypeIndex;
    /// What is left, of how much there was.
    StringProperty ResourceCapacity;
    FloatProperty RemainingPart;
    StringProperty ExpireTime;
    StringProperty OccupantName, OccupantAllianceName;
    BoolProperty IsOccupied, IsUserOwner;
    Child<AvatarContext> Avatar;
    StringProperty ProductionSpeed;
    IntProperty LocationState;
    /// Of what the player's troops there have gathered.
    Child<LocationProgressContext> LocationProgress;

    void OnAttack() { DoAction(TroopsOrderId::Occupation); }
    void OnRaid() { DoAction(TroopsOrderId::Attack); }
    void OnReinforcement() { DoAction(TroopsOrderId::Reinforcement); }
    void OnIntelligence() { DoAction(TroopsOrderId::Intelligence); }
    /// Sends the troops home with it.
    void OnCollect();
    /// They stay.
    void CollectMineResources();

protected:
    Ref<LocationNote> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void DoAction(TroopsOrderId order);
    /// Of the mine that the player holds, by the hour.
    double GetSpeed(const UserReadGuard& user) const;
    /// Nobody can get anything from it any more, or the player's troops have all that they can get.
    bool IsExhausted(const UserReadGuard& user, std::optional<TimeSpan> left) const;
    UserRef<Location> _own;
};

/// A target that only this player has.
class GlobalMapRaidLocationMenuContext : public GlobalMapMenuContext<RaidLocation> {
    VANTREL_OBJECT(GlobalMapRaidLocationMenuContext)
    StringProperty Name, MapPos, Status, Description, TextureName;
    IntProperty Level;
    /// 0: to be attacked, 1: to be defended.
    IntProperty LocationTypeIndex;
    BoolProperty IsSideMission;
    /// Of a side mission.
    Child<ContextList<TrophyItemContext>> RewardCollection;

    void OnActionClicked();

protected:
    Ref<RaidLocation> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

/// A monster for a general.
class GlobalMapMonsterLocationMenuContext : public GlobalMapMenuContext<UserMonster> {
    VANTREL_OBJECT(GlobalMapMonsterLocationMenuContext)
    IntProperty Level, MaxHP, CurrentHP, MonsterHitPrice;
    /// What it looks like on the map.
    IntProperty ModelIndex;
    /// How much of it is alive, from 0 to 1.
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
