#pragma once

#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/AllianceStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

class AllianceTacticsEffect;
class AllianceTacticsEffectType;

/// Shows the effects of one type on an alliance. The player can choose how many effects to add.
class EffectItemContext : public Context {
    VANTREL_OBJECT(EffectItemContext)
public:
    struct State {
        Ref<const AllianceTacticsEffectType> EffectType;
        /// `ActiveCount` effects are already active, and the player wants to add `AddedCount` more.
        int32_t ActiveCount = 0;
        int32_t AddedCount = 0;
        /// The largest number of effects of this type that an alliance can have, including the active effects.
        int32_t MaxCount = 0;
        bool CanIncrease = false;
        Action<int64_t, int32_t> OnChange;  // called with the type id and the change, which is 1 or -1
    };
    /// `OwnValue` is the value of the effects that the player has selected but not saved yet. `Power` also includes the
    /// active effects. For example, with 4% active and 2% selected, `OwnValue` is 2% and `Power` is 6%. `MaxValue` is
    /// the largest possible value.
    StringProperty Description, Power, OwnValue, MaxValue;
    BoolProperty CanIncrease, CanDecrease, IsPositiveValue;

    void Set(const State& state);
    void OnIncreaseClick();
    void OnDecreaseClick();

private:
    State _state;
};

/// Shows the tactical effects that are active on an alliance.
class AllianceEffectsPopupContext : public PopupContextRefreshable<AllianceFormState> {
    VANTREL_OBJECT(AllianceEffectsPopupContext)
public:
    Child<AllianceEmblemContext> Emblem;
    StringProperty AllianceName, ShortName, Time;
    Child<ContextList<EffectItemContext>> BuffList, DebuffList;
    /// The number of debuffs that the alliance is protected from. `HasMaxProtection` is true if it is protected from
    /// all.
    IntProperty DebuffProtectionValue;
    BoolProperty HasMaxProtection;
    /// True if the player's alliance could give effects, but the player's rank isn't high enough.
    BoolProperty ShowPermissionText;
    BoolProperty CanApply;
    /// The reason why a player with a sufficient rank can't give effects now. Otherwise "".
    StringProperty Obstacle;

    void OnChangeEffectsClick();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowObstacle(const UserReadGuard& user, const List<Ref<AllianceTacticsEffect>>& activeEffects);

    std::optional<DateTime> _until;
};

/// Lets the player give tactical effects that the alliance has earned in a tournament. The own alliance gets buffs and
/// other alliances get debuffs.
class AllianceEffectsFormContext : public FormContext<AllianceFormState> {
    VANTREL_OBJECT(AllianceEffectsFormContext)
public:
    Child<AllianceEmblemContext> Emblem;
    StringProperty AllianceName, ShortName, AllianceCityName, AssigningStr, Time;
    IntProperty AllianceCityLevel;
    BoolProperty IsPositiveEffects, HasSelectedItems;
    IntProperty AvailableCount;
    Child<ContextList<EffectItemContext>> Effects;

    void OnApplyClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Change(int64_t typeId, int32_t by);

    Dictionary<int64_t, int32_t> _chosen = Dictionary<int64_t, int32_t>::New();
    std::optional<DateTime> _until;
};

/// A row for an alliance to which the player's alliance can give tactical effects. Shows its city and its effects.
class ClanBonusItemContext : public Context {
    VANTREL_OBJECT(ClanBonusItemContext)
public:
    struct State {
        Ref<const vantrel::AllianceNote> Note;
        bool CanEditEffects = false;
        String Header = {};  // null if the row above belongs to the same group
    };
    StringProperty HeaderText;
    Child<AllianceEmblemContext> Emblem;
    Child<EffectsSimpleContext> EffectsInfo;
    StringProperty AllianceName;
    /// Name and level of the alliance's city, or "" if the alliance has none.
    StringProperty AllianceCityName;
    /// The number of debuffs that the alliance is protected from.
    IntProperty ProtectionCount;
    BoolProperty CanEditEffects;

    void Set(const UserReadGuard& user, const State& state);
    void OpenEffectsForm();

private:
    int64_t _allianceId = 0;
};

class ClanBonusesFormContext : public FormContextBase {
    VANTREL_OBJECT(ClanBonusesFormContext)
public:
    VANTREL_NESTED_ENUM(SortTypes, int32_t, ByCityLevel = 0, ByEffectsToApply = 1, ByEffectsCountInClan = 2)

    /// The first row is the player's alliance.
    Child<ContextList<ClanBonusItemContext>> Bonuses;
    Child<DropDownContext> DropDownMenu;
    Child<TextSearchControlContext> TestSearch;
    StringProperty Time;
    /// The effects that the player's alliance can still give.
    Child<EffectsSimpleContext> OwnEffects;
    /// True if the player's rank doesn't allow giving effects.
    BoolProperty ShowPermissionText;
    BoolProperty ShowOverlay;
    IntProperty LastScrollPosition;

    ClanBonusesFormContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void LoadPage();
    void OnSearch(const String& name);
    /// Adds the alliances to the list. If the client doesn't know some of them yet, requests their data from the
    /// server.
    void Add(const List<int64_t>& allianceIds);

    std::optional<DateTime> _until;
    GrowingList<int64_t> _alliances{ShowOverlay};
    const Action<> _onSorted{this, &ClanBonusesFormContext::MarkAsDirty};
    const Action<> _onScrolled{this, &ClanBonusesFormContext::LoadPage};
    const Action<const String&> _onSearch{this, &ClanBonusesFormContext::OnSearch};
};

}
