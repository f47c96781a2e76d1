#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsPowerInfo.h"
#include "screens/troops/training/UnitRankContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class TroopsGroupId : int32_t;
enum class TroopsOrderId : int32_t;

VANTREL_ENUM(TroopsUsageType, int32_t, Info = 0, Selectable = 1)
VANTREL_ENUM(TroopsLocationType, int32_t, Sector = 0, Bunker = 1, EmitterConversion = 2)

/// Troops of one type: how many there are, and how many of them the player chooses.
class TroopItemContext : public SimpleContext {
    VANTREL_OBJECT(TroopItemContext)
public:
    struct Params {
        Ref<const SceneObjectType> Type;
        TroopsCount Count;
        TroopsUsageType UsageType{};
        TroopsOwnerType OwnerType{};
        bool IsBunker = false;
        /// There they count without bonuses.
        bool IsHiding = false;
        /// It is the first of its group.
        bool ShowGroup = false;
        /// What they are sent for, which says what counts of them.
        TroopsOrderId OrderId{};
        TroopsPower Power;
        /// Of the player's own among those of others.
        TroopsPowerInfo Own;
        Ref<IRankInfoProvider> Rank;
        /// With the player's state, type, count and whether they are in the bunker, after he chose another number.
        Action<const UserReadGuard&, int32_t, int64_t, bool> OnChangeCount;
    };
    TroopItemContext();

    IntProperty UnitId;
    StringProperty Name, GroupTitleText;
    /// In total, or "lost/total".
    StringProperty CountAndLooses;
    /// Of 1.
    FloatProperty LostPart;
    BoolProperty IsSelectable;
    Child<UnitRankContext> RankInfoContext;
    Child<TroopsSliderContext> Slider;
    // Of those chosen: the power that counts where they are sent, or else that of their kind, and what the type has
    // beside that.
    StringProperty Power, AdditionalPower;
    /// Of those chosen for a march.
    StringProperty Speed;
    /// Of strategic troops: how many of those they support go with them, and what that brings.
    StringProperty SupportCapacity, SupportBonus;
    // Of troops that a tower makes mutants of: the antigen for one, and the level that it lacks.
    StringProperty SingleTroopAntigen, RequiredLevel;

    static int32_t KeyOf(const Params& params);
    void Set(const UserReadGuard& user, const Params& params);

    int32_t TypeId() const { return UnitId; }
    bool IsBunker() const noexcept { return _params.IsBunker; }
    int64_t SelectedQuantity() const { return Slider->Value(); }
    /// Without telling the list.
    void Select(const UserReadGuard& user, int64_t count);
    /// No more than that can be chosen.
    void Restrict(int64_t maxQuantity);
    /// `supporters` may be absent.
    void SetSupport(const Dictionary<int32_t, int64_t>& supported);

    void OnOpenUnitInfo();

private:
    void OnSelected(int32_t count);
    void ShowPower(const UserReadGuard& user);

    Params _params;
    bool _isSelecting = false;
    const Action<int32_t> _onSelected{this, &TroopItemContext::OnSelected};
};

/// Troops by their groups, the most valuable first.
class TroopsContext : public SimpleContext {
    VANTREL_OBJECT(TroopsContext)
public:
    struct Params {
        /// Absent for all.
        List<TroopsKindId> KindIdTypes = {};
        TroopsUsageType UsageType{};
        TroopsOwnerType OwnerType{};
        vantrel::TroopsLocationType TroopsLocationType{};
        TroopsFilterCategories FilterCategory{};
        /// Where they are sent.
        TroopsOrderId OrderId{};
        TroopsPower Power = {};
        /// By types, where troops of several owners stand together: how strong the player's own are. May be absent.
        Dictionary<int32_t, TroopsPowerInfo> Own = {};
        /// By tiers; absent ones are those that the player's own have now.
        Dictionary<int32_t, Ref<IRankInfoProvider>> Ranks = {};
        Action<const UserReadGuard&, int32_t, int64_t, bool> OnChangeCountAction = {};
    };

    Child<ContextList<TroopItemContext>> TroopsList;
    StringProperty EmptyText;
    BoolProperty IsEmpty;

    /// Either may be absent.
    void Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts, const Params& params);
    /// Of a battle: with losses.
    void Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& total,
             const Dictionary<int32_t, int64_t>& looses, const Params& params);

    List<Ref<TroopItemContext>> Items() const;
    Dictionary<int32_t, int64_t> GetAllSelectedTroops() const;
    void SelectCustomTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts);
    /// The chosen strategic ones support troops of `free`, the first line first. Returns whom they leave to others.
    Dictionary<int32_t, int64_t> ShareSupport(const Dictionary<int32_t, int64_t>& chosen,
                                              Dictionary<int32_t, int64_t> free);

private:
    void Fill(const UserReadGuard& user, const TroopsFilterHelper::TypeCounts& troops, const Params& params);
};

}
