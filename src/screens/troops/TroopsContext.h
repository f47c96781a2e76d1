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
VANTREL_ENUM(TroopsLocationType, int32_t, Sector = 0, Bunker = 1, TowerConversion = 2)

/// A row for the troops of one type. Shows their number. The player may be able to select some of them.
class TroopItemContext : public Context {
    VANTREL_OBJECT(TroopItemContext)
public:
    struct Params {
        Ref<const SceneObjectType> Type;
        TroopsCount Count;
        TroopsUsageType UsageType{};
        TroopsOwnerType OwnerType{};
        bool IsBunker = false;
        /// True if the troops are hiding in the bunker. Their power is then shown without bonuses.
        bool IsHiding = false;
        /// True for the first row of a group. This row shows the title of the group.
        bool ShowGroup = false;
        /// The order for which the troops are selected. It determines whether attack, defence or reconnaissance is
        /// shown.
        TroopsOrderId OrderId{};
        TroopsPower Power;
        /// If the row contains troops of several players, this is the power of the player's own troops. Otherwise all
        /// values are 0.
        TroopsPowerInfo Own;
        Ref<IRankInfoProvider> Rank;
        /// Called when the player selects another number. The arguments are the player's state, the type id, the
        /// number, and whether the troops are in the bunker.
        Action<const UserReadGuard&, int32_t, int64_t, bool> OnChangeCount;
    };
    TroopItemContext();

    IntProperty UnitId;
    StringProperty Name, GroupTitleText;
    /// The name without a level. Reports use it, so that the troops of both sides are named in the same way.
    StringProperty TypeName;
    /// The number of troops. In a battle report, these are the troops that have survived, or "" if only the losses are
    /// known.
    StringProperty Count;
    /// The number of troops that were lost in a battle, or "" if none were lost.
    StringProperty Losses;
    BoolProperty IsSelectable;
    Child<UnitRankContext> RankInfoContext;
    Child<TroopsSliderContext> Slider;
    // `Power` is the attack, the defence or the reconnaissance of the selected troops, depending on their order. Troops
    // of the future city can both attack and defend. For them, `Power` is the attack and `AdditionalPower` the defence.
    StringProperty Power, AdditionalPower;
    /// The speed of the troops that are selected for a march.
    StringProperty Speed;
    // Strategic troops make a limited number of other troops stronger. `SupportCapacity` shows how many others they
    // support, and the highest possible number, for example "30/50". `SupportBonus` is the power that this adds. Both
    // are "" for all other troops.
    StringProperty SupportCapacity, SupportBonus;
    // Only for troops that a tower can convert into mutants. `SingleTroopAntigen` is the antigen that one of them
    // costs. `RequiredLevel` is the level that the tower needs for the conversion, or "" if the tower already has this
    // level.
    StringProperty SingleTroopAntigen, RequiredLevel;

    static int32_t KeyOf(const Params& params);
    void Set(const UserReadGuard& user, const Params& params);

    int32_t TypeId() const { return UnitId; }
    bool IsBunker() const noexcept { return _params.IsBunker; }
    int64_t SelectedQuantity() const { return Slider->Value(); }
    /// Selects a number of troops without calling `OnChangeCount`.
    void Select(const UserReadGuard& user, int64_t count);
    /// Sets the largest number that the player can select.
    void Restrict(int64_t maxQuantity);
    /// Shows how many troops the selected strategic troops support. `supported` contains the supported troops by type.
    /// It is null if there are none.
    void SetSupport(const Dictionary<int32_t, int64_t>& supported);

    void OnOpenUnitInfo();

private:
    void OnSelected(int32_t count);
    void ShowPower(const UserReadGuard& user);

    Params _params;
    /// True while the program moves the slider. Only changes by the player are reported to `Params::OnChangeCount`.
    bool _isSelecting = false;
    const Action<int32_t> _onSelected{this, &TroopItemContext::OnSelected};
};

/// A list of troops. It is sorted by groups and kinds of troops.
class TroopsContext : public Context {
    VANTREL_OBJECT(TroopsContext)
public:
    struct Params {
        /// The kinds of troops to show, or null to show all.
        List<TroopsKindId> KindIdTypes = {};
        TroopsUsageType UsageType{};
        TroopsOwnerType OwnerType{};
        vantrel::TroopsLocationType TroopsLocationType{};
        TroopsFilterCategories FilterCategory{};
        /// The order for which the troops are selected.
        TroopsOrderId OrderId{};
        TroopsPower Power = {};
        /// If the list contains troops of several players, this is the power of the player's own troops by type. Can be
        /// null.
        Dictionary<int32_t, TroopsPowerInfo> Own = {};
        /// Troop types with a common rank form a tier. This contains the rank to show for each tier. If a tier is
        /// missing, its rows show the player's current rank.
        Dictionary<int32_t, Ref<IRankInfoProvider>> Ranks = {};
        Action<const UserReadGuard&, int32_t, int64_t, bool> OnChangeCountAction = {};
    };

    Child<ContextList<TroopItemContext>> TroopsList;
    StringProperty EmptyText;
    BoolProperty IsEmpty;

    /// `counts` contains the number of troops by type id. It can be null.
    void Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts, const Params& params);
    /// Shows the troops of a battle and their losses.
    void Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& total,
             const Dictionary<int32_t, int64_t>& losses, const Params& params);

    List<Ref<TroopItemContext>> Items() const;
    Dictionary<int32_t, int64_t> GetAllSelectedTroops() const;
    void SelectCustomTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts);
    /// Strategic troops support other troops, which makes them stronger. Distributes the support of the strategic
    /// troops in `chosen` among the troops in `unsupported`, and shows it in the rows. Returns the troops without
    /// support.
    Dictionary<int32_t, int64_t> ShareSupport(const Dictionary<int32_t, int64_t>& chosen,
                                              Dictionary<int32_t, int64_t> unsupported);

private:
    void Fill(const UserReadGuard& user, const TroopsFilterHelper::TypeCounts& troops, const Params& params);
};

}
