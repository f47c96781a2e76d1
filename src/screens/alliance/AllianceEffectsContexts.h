#pragma once

#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/AllianceStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

class AllianceTacticsEffectType;

/// Effects of one type on an alliance, and a choice of how many to add.
class EffectItemContext : public SimpleContext {
    VANTREL_OBJECT(EffectItemContext)
public:
    struct State {
        Ref<const AllianceTacticsEffectType> EffectType;
        /// Those in force, and those to come.
        int32_t Count = 0;
        int32_t OwnCount = 0;
        /// Of one type.
        int32_t MaxCount = 0;
        bool CanIncrease = false;
        Action<int64_t, int32_t> OnChange;  // by so many
    };
    /// What all of them do, what those to come do of it, and the most that can be reached.
    StringProperty Description, Power, OwnValue, MaxValue;
    BoolProperty CanIncrease, CanDecrease, IsPositiveValue;

    void Set(const State& state);
    void OnIncreaseClick();
    void OnDecreaseClick();

private:
    State _state;
};

/// What tactics do to an alliance now.
class AllianceEffectsPopupContext : public PopupContextRefreshable<AllianceFormState> {
    VANTREL_OBJECT(AllianceEffectsPopupContext)
public:
    Child<AllianceEmblemContext> Emblem;
    StringProperty AllianceName, ShortName, Time;
    Child<ContextList<EffectItemContext>> BuffList, DebuffList;
    /// From how many debuffs it is safe, and from all.
    IntProperty DebuffProtectionValue;
    BoolProperty HasMaxProtection;
    /// The player's alliance has effects to give, but he may not.
    BoolProperty ShowPermissionText;
    BoolProperty CanApply;
    /// Why not, for those who may; "" otherwise.
    StringProperty Obstacle;

    void OnChangeEffectsClick();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    std::optional<DateTime> _until;
};

/// Gives an alliance effects that the player's own has earned: buffs to his own, debuffs to others.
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

/// An alliance of the tournament that effects come from.
class ClanBonusItemContext : public SimpleContext {
    VANTREL_OBJECT(ClanBonusItemContext)
public:
    struct State {
        Ref<const vantrel::AllianceNote> Note;
        bool CanEditEffects = false;
        String Header = {};  // absent where another alliance of the same kind stands above
    };
    StringProperty HeaderText;
    Child<AllianceEmblemContext> Emblem;
    Child<EffectsSimpleContext> EffectsInfo;
    StringProperty AllianceName;
    /// With its level; "" for none.
    StringProperty AllianceCityName;
    /// Debuffs that it is safe from.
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

    /// The player's alliance first.
    Child<ContextList<ClanBonusItemContext>> Bonuses;
    Child<DropDownContext> DropDownMenu;
    Child<TextSearchControllContext> TestSearch;
    StringProperty Time;
    /// What the player's alliance can still give.
    Child<EffectsSimpleContext> OwnEffects;
    /// The player's rank doesn't let him give any of it.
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
    /// And fetches what isn't known of them.
    void Add(const List<int64_t>& allianceIds);

    std::optional<DateTime> _until;
    GrowingList<int64_t> _alliances{ShowOverlay};
    const Action<> _onSorted{this, &ClanBonusesFormContext::MarkAsDirty};
    const Action<> _onScrolled{this, &ClanBonusesFormContext::LoadPage};
    const Action<const String&> _onSearch{this, &ClanBonusesFormContext::OnSearch};
};

}
