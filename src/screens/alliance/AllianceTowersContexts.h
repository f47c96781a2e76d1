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

/// A tower that an alliance holds.
class EmittersListItemContext : public SimpleContext {
    VANTREL_OBJECT(EmittersListItemContext)
public:
    struct Params {
        int64_t LocationId = 0;
        int32_t Level = 0;
        // Known of the player's own alliance.
        double Antigen = 0, AntigenLimit = 0;
        /// Of the next level, in percent.
        int32_t Upgraded = 0;
        int64_t Troops = 0;
        bool IsOwn = false;
    };
    StringProperty Name, MapPos;
    /// From the player's base; "" while he has none on the map.
    StringProperty Range;
    IntProperty Level, MaxLevel;
    IntProperty UpgradesCount;
    /// "120 / 500"
    StringProperty Antigen;
    LongProperty Troops;
    BoolProperty IsOwn;

    void Set(const UserReadGuard& user, const Params& params);
    /// To all about it, or to what can be done against it.
    void OnClick();

private:
    int64_t _id = 0;
};

class AllianceEmittersContext : public FormContext<AllianceFormState> {
    VANTREL_OBJECT(AllianceEmittersContext)
public:
    Child<ContextList<EmittersListItemContext>> Emitters;
    BoolProperty IsEmpty;
    /// Who defends towers that nobody holds.
    Child<ContextList<RelatedObjItemContext>> Tarvesh;
    /// The player leads the alliance.
    BoolProperty ShowRights;

    // Who may call troops back from them, or from their slots.
    void OpenTowerPermissions();
    void OpenSlotPermissions();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isOwn = false, _isLoading = false;
};

/// How strong a member is.
class MemberStatisticsItemContext : public SimpleContext {
    VANTREL_OBJECT(MemberStatisticsItemContext)
public:
    struct State {
        Ref<AllianceMember> Member;
        double Power = 0;
        /// Since last week.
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

/// The troops of all members.
class AllianceStatisticsContext : public FormContextBase {
    VANTREL_OBJECT(AllianceStatisticsContext)
public:
    VANTREL_NESTED_ENUM(SortTypes, int32_t, Rank = 0, Name = 1, TroopsCount = 2, Power = 3, ChangingRise = 4)

    /// A `TroopsKindId`: for attack, for defence or for reconnaissance.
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
