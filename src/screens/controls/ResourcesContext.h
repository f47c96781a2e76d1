#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
class SaleableLevelInfo;
class UserReadGuard;
enum class ResourceTypeId : int32_t;

/// An amount of one resource: a price, a reward, what the player has.
class ResourceContext : public SimpleContext {
    VANTREL_OBJECT(ResourceContext)
public:
    StringProperty Value;
    /// False for none of it, unless that is to be shown.
    BoolProperty Visibility;
    BoolProperty IsEnough;

    /// "{0}" is the amount, "{1}" what follows it.
    String Format = "{0}{1}";
    /// How a view writes numbers, if not as they are.
    Func<String(int32_t)> NumbersProcessing;

    void SetValue(double value, const String& postValue, bool isEnough, bool needShowEmpty);
    void SetHideEmpty(bool hideEmpty);

private:
    void Show();

    int32_t _value = 0;
    String _postValue;
    bool _isHideEmpty = true;
};

/// What some levels cost beside resources: construction blocks, and items out of packs of the black market.
struct AdditionalResources {
    int32_t ConstructionBlocks = 0;
    int32_t UpgradeBuilding = 0;
    int32_t UpgradeTechnology1 = 0;
    int32_t UpgradeTechnology2 = 0;

    /// Null for none.
    static AdditionalResources Of(const SaleableLevelInfo* level);
    static AdditionalResources Of(int32_t packType, int32_t count);
    void SetPacks(int32_t packType, int32_t count);
    bool Any() const noexcept {
        return ConstructionBlocks > 0 || UpgradeBuilding > 0 || UpgradeTechnology1 > 0 || UpgradeTechnology2 > 0;
    }
};

/// Amounts of all resources, as every price, reward and stock is shown.
class ResourcesContext : public SimpleContext {
    VANTREL_OBJECT(ResourcesContext)
public:
    Child<ResourceContext> Money, Uranium, Titanite, GoldMoney;
    Child<ResourceContext> ProtoCrystals;  // black crystals
    Child<ResourceContext> SkillPoints, Biochips, ConstructionBlocks, ConstructionItems, Topazes, FuturePlasma;
    Child<ResourceContext> UpgradeBuilding, UpgradeTechnology1, UpgradeTechnology2;
    /// Whether there is any to show.
    BoolProperty Visibility;

    struct Options {
        /// Follows each amount.
        String PostValue = "";
        /// Whose amounts above 0 the player lacks; absent when he has enough.
        Ref<const vantrel::Resources> Missing;
        int32_t SkillPoints = 0;
        /// Shown even when there is none of them.
        List<ResourceTypeId> VisibleEmptyTypes;
    };
    /// Absent for nothing.
    void Set(const Ref<const vantrel::Resources>& resources, const Options& options);
    void Set(const Ref<const vantrel::Resources>& resources) { Set(resources, {}); }
    /// With what isn't a resource. Items of packs are enough when the player has so many.
    void Set(const UserReadGuard& user, const Ref<const vantrel::Resources>& resources, const Options& options,
             const AdditionalResources& additional, bool enoughBlocks = true);
    /// A price never reads lower than it is: what isn't whole counts as the next whole amount.
    void SetPrice(const Ref<const vantrel::Resources>& price);
    /// Marks what the player lacks for it.
    void SetPrice(const UserReadGuard& user, const Ref<const vantrel::Resources>& price,
                  const AdditionalResources& additional = {}, bool enoughBlocks = true, const String& postValue = "");

    const Ref<const vantrel::Resources>& Resources() const noexcept { return _resources; }
    bool IsHideEmpty() const noexcept { return _isHideEmpty; }
    void SetHideEmpty(bool hideEmpty);

private:
    List<Ref<ResourceContext>> Rows() const;

    Ref<const vantrel::Resources> _resources;
    bool _isHideEmpty = true;
};

/// The player's stock at the top of the main screens.
class HeaderResourcesContext : public RefreshableContext {
    VANTREL_OBJECT(HeaderResourcesContext)
public:
    Child<ResourcesContext> Resources;
    DoubleProperty ScrewsCount, LevelUpPointsCount;
    // How full the stores are, from 0 to 1: of titanite, uranium, money and plasma.
    DoubleProperty SteelFilled, GoldFilled, MeatFilled, FuturePlasmaFilled;
    BoolProperty IsExtended, BattleExpEnabled, TopazesEnabled, FuturePlasmaEnabled;
    StringProperty UraniumProduction, TitaniteProduction, MoneyProduction;
    /// The troops cost more than comes in.
    BoolProperty IsMoneyFalling;
    /// Whether the production is told in words. The view sets it.
    bool UseProductionLocalization = false;

    void OnExtend() { IsExtended.Set(!IsExtended); }
    void OnBank();
    void OnTopazesBank();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    String ProductionOf(double perHour) const;
};

}
