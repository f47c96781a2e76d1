#pragma once

#include "screens/controls/InputControls.h"
#include "screens/controls/RelatedObjItemContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/AllianceStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceMember;
class LocationNote;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

/// A row for a tower that an alliance holds.
class TowerListItemContext : public Context {
    VANTREL_OBJECT(TowerListItemContext)
public:
    struct Params {
        int64_t LocationId = 0;
        int32_t Level = 0;
        // The client knows the antigen, the upgrade and the troops only for towers of the player's own alliance. For
        // other towers, these fields are 0.
        double Antigen = 0, AntigenLimit = 0;
        /// The progress of the tower's upgrade to the next level, in percent.
        int32_t UpgradePercent = 0;
        int64_t Troops = 0;
        bool IsOwn = false;
    };
    StringProperty Name, MapPos;
    /// Distance from the player's base. "" if the base isn't on the map.
    StringProperty Range;
    IntProperty Level, MaxLevel;
    IntProperty UpgradesCount;
    /// The amount of antigen in the tower and its limit, for example "120 / 500". Antigen turns troops into mutants.
    StringProperty Antigen;
    LongProperty Troops;
    BoolProperty IsOwn;

    void Set(const UserReadGuard& user, const Params& params);
    /// Opens the tower's screen if the tower belongs to the player's alliance. Otherwise opens a menu for attacking the
    /// tower.
    void OnClick();

private:
    int64_t _id = 0;
};

/// The screen with the towers of an alliance.
class AllianceTowersContext : public FormContext<AllianceFormState> {
    VANTREL_OBJECT(AllianceTowersContext)
public:
    Child<ContextList<TowerListItemContext>> Towers;
    BoolProperty IsEmpty;
    /// The types of troops that guard towers without an owner. The templates call these guards "Tarvesh".
    Child<ContextList<RelatedObjItemContext>> Tarvesh;
    /// True if the buttons for OpenTowerPermissions() and OpenSlotPermissions() are visible. Only the leader of the
    /// alliance and the deputies see them.
    BoolProperty ShowRights;

    /// Opens the screen where the player chooses which members may send home all troops in a tower.
    void OpenTowerPermissions();
    /// Each member's troops take up one slot of a tower. Opens the screen where the player chooses which members may
    /// send home the troops in a single slot.
    void OpenSlotPermissions();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isOwn = false, _isLoading = false;
};

/// A row with the strength of a member's troops.
class MemberStatisticsItemContext : public Context {
    VANTREL_OBJECT(MemberStatisticsItemContext)
public:
    struct State {
        Ref<AllianceMember> Member;
        double Power = 0;
        /// The change of `Power` since last week.
        double Changes = 0;
        int64_t Troopers = 0;
        double TowerDefence = 0, CityDefence = 0;
        bool HasDefence = false;
    };
    Child<UserNoteContext> User;
    StringProperty RankName, Troopers, CurrentValue, ChangesValue, TowerDefence, AllianceCityDefence;
    BoolProperty IsRise, HasDefence;

    void Set(const State& state);
};

/// The screen with statistics about the troops of all members.
class AllianceStatisticsContext : public FormContextBase {
    VANTREL_OBJECT(AllianceStatisticsContext)
public:
    VANTREL_NESTED_ENUM(SortTypes, int32_t, Rank = 0, Name = 1, TroopsCount = 2, Power = 3, ChangingRise = 4)

    /// The selected tab. Each tab shows one kind of troops, so the index is also a `TroopsKindId`: 0 = attacking,
    /// 1 = defensive, 2 = recon.
    IntProperty TabIndex;
    Child<DropDownContext> TroopsType, SortType;
    Child<ContextList<MemberStatisticsItemContext>> StatisticsItems;
    BoolProperty NoStatistics, ShowTroopsFilter;

    AllianceStatisticsContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTab();

    const Action<> _onChosen{this, &AllianceStatisticsContext::MarkAsDirty};
    const Action<> _onTab{this, &AllianceStatisticsContext::OnTab};
};

}
