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

/// A row for the troops of one type. Shows their number. The player may be able to select some of them.
class TroopItemContext : public SimpleContext {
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
        /// The power of the player's own troops if the row also contains troops of other players. Otherwise all values
        /// are 0.
        TroopsPowerInfo Own;
        Ref<IRankInfoProvider> Rank;
        /// Called when the player selects another number. The arguments are the player's state, the type id, the
        /// number, and whether the troops are in the bunker.
        Action<const UserReadGuard&, int32_t, int64_t, bool> OnChangeCount;
    };
    TroopItemContext();

    IntProperty UnitId;
    StringProperty Name, GroupTitleText;
    /// The total number of troops. In a battle report "lost/total", or only the losses if the total isn't shown.
    StringProperty CountAndLooses;
    BoolProperty AreLossesKnown;
    /// The share of the troops that were lost, from 0 to 1.
    FloatProperty LostPart;
    BoolProperty IsSelectable;
    Child<UnitRankContext> RankInfoContext;
    Child<TroopsSliderContext> Slider;
    // The power of the selected troops. `Power` is the value that the order needs, or for this kind of troops if there
    // is no order. `AdditionalPower` is the defence of future troops, which can both attack and defend.
    StringProperty Power, AdditionalPower;
    /// The speed of the troops that are selected for a march.
    StringProperty Speed;
    /// Only for strategic troops, which make other troops stronger. `SupportCapacity` is the number of supported troops
    /// in the march, and `SupportBonus` is the bonus for them.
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
    /// Shows which troops the selected strategic troops support. `supported` can be null.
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
class TroopsContext : public SimpleContext {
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
        /// The power of the player's own troops by type, if the list also contains troops of other players. Can be
        /// null.
        Dictionary<int32_t, TroopsPowerInfo> Own = {};
        /// The ranks to show, by tier. A tier is a group of troop types with a common rank. If a tier is missing here,
        /// the player's current rank is shown.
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
             const Dictionary<int32_t, int64_t>& looses, const Params& params);

    List<Ref<TroopItemContext>> Items() const;
    Dictionary<int32_t, int64_t> GetAllSelectedTroops() const;
    void SelectCustomTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts);
    /// Distributes the support of the selected strategic troops among the troops in `free`, starting with the first
    /// row. Returns the troops that still have no support.
    Dictionary<int32_t, int64_t> ShareSupport(const Dictionary<int32_t, int64_t>& chosen,
                                              Dictionary<int32_t, int64_t> free);

private:
    void Fill(const UserReadGuard& user, const TroopsFilterHelper::TypeCounts& troops, const Params& params);
};

}
