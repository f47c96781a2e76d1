#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
class SaleableLevelInfo;
class UserReadGuard;
enum class ResourceTypeId : int32_t;

/// Shows an amount of one resource. It can be part of a price, of a reward or of the player's stock.
class ResourceContext : public Context {
    VANTREL_OBJECT(ResourceContext)
public:
    StringProperty Value;
    /// True if the amount is shown. An amount of 0 is hidden, unless the screen has asked to show it.
    BoolProperty Visibility;
    BoolProperty IsEnough;

    /// "{0}" is the amount and "{1}" is the text that follows it.
    String Format = "{0}{1}";
    /// Formats the number. If null, the default format is used.
    Func<String(int32_t)> NumbersProcessing;

    void SetValue(double value, const String& postValue, bool isEnough, bool needShowEmpty);
    void SetHideEmpty(bool hideEmpty);

private:
    void Show();

    int32_t _value = 0;
    String _postValue;
    bool _isHideEmpty = true;
};

/// Some upgrades cost things that the type `Resources` doesn't contain: construction blocks, and upgrade items from the
/// black market. `UpgradeBuilding`, `UpgradeTechnology1` and `UpgradeTechnology2` are numbers of such items.
struct AdditionalResources {
    int32_t ConstructionBlocks = 0;
    int32_t UpgradeBuilding = 0;
    int32_t UpgradeTechnology1 = 0;
    int32_t UpgradeTechnology2 = 0;

    /// Returns the construction blocks and the upgrade items that this level costs. Returns zeros if `level` is null.
    static AdditionalResources Of(const SaleableLevelInfo* level);
    static AdditionalResources Of(int32_t packType, int32_t count);
    void SetPacks(int32_t packType, int32_t count);
    bool Any() const noexcept {
        return ConstructionBlocks > 0 || UpgradeBuilding > 0 || UpgradeTechnology1 > 0 || UpgradeTechnology2 > 0;
    }
};

/// Shows amounts of all resources. All prices, rewards and stocks are shown with this context.
class ResourcesContext : public Context {
    VANTREL_OBJECT(ResourcesContext)
public:
    Child<ResourceContext> Money, Uranium, Titanite, GoldMoney;
    Child<ResourceContext> ProtoCrystals;  // called black crystals in the game
    Child<ResourceContext> SkillPoints, Biochips, ConstructionBlocks, ConstructionItems, Topazes, FuturePlasma;
    Child<ResourceContext> UpgradeBuilding, UpgradeTechnology1, UpgradeTechnology2;
    /// True if at least one amount is visible.
    BoolProperty Visibility;

    struct Options {
        /// A text that is added to each amount.
        String PostValue = "";
        /// The missing amount of each resource. 0 or less means that the player has enough. Null if the player has
        /// enough of all.
        Ref<const vantrel::Resources> Missing;
        int32_t SkillPoints = 0;
        /// Resources that are shown even if the amount is 0.
        List<ResourceTypeId> VisibleEmptyTypes;
    };
    /// If `resources` is null, all amounts are 0.
    void Set(const Ref<const vantrel::Resources>& resources, const Options& options);
    void Set(const Ref<const vantrel::Resources>& resources) { Set(resources, {}); }
    /// Like the other overload, but also shows construction blocks and upgrade items (`additional`). Marks upgrade
    /// items as missing if the player doesn't have enough of them. `enoughBlocks` is false if the player lacks
    /// construction blocks.
    void Set(const UserReadGuard& user, const Ref<const vantrel::Resources>& resources, const Options& options,
             const AdditionalResources& additional, bool enoughBlocks = true);
    /// Shows a price. Fractions are rounded up, so that the displayed price is never lower than the real one.
    void SetPrice(const Ref<const vantrel::Resources>& price);
    /// Shows a price and marks the resources that the player lacks.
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

/// Shows the player's resources at the top of the main screens.
class HeaderResourcesContext : public RefreshableContext {
    VANTREL_OBJECT(HeaderResourcesContext)
public:
    Child<ResourcesContext> Resources;
    DoubleProperty ScrewsCount, LevelUpPointsCount;
    // Fill levels of the stores, from 0 to 1. `SteelFilled` is about titanite, `GoldFilled` about uranium and
    // `MeatFilled` about money.
    DoubleProperty SteelFilled, GoldFilled, MeatFilled, FuturePlasmaFilled;
    BoolProperty IsExtended, BattleExpEnabled, TopazesEnabled, FuturePlasmaEnabled;
    StringProperty UraniumProduction, TitaniteProduction, MoneyProduction;
    /// True if the troops cost more money per hour than the player earns.
    BoolProperty IsMoneyFalling;
    /// The header also shows how much of a resource the player produces per hour. True to show this number within a
    /// localized text, false to show only the number.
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
