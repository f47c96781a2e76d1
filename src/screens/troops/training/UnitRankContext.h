#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObjectType;
class TroopsTier;
class TroopsTierBattleInfo;
enum class TroopsOwnerType : int32_t;

struct UnitRank {
    int32_t Level = 1;
    /// The rank that is shown. In a battle report, it is the rank at the time of the battle.
    int32_t LevelToShow = 1;
    /// True if all requirements for the next rank except experience are fulfilled.
    bool CanLevelUp = false;
    int32_t UnappliedPoints = 0;
    double CurrentExp = 0, NextLevelExp = 0;
    /// The experience from one battle.
    double IncrementExp = 0;
};

/// Provides the rank of a tier of troops. A tier is a group of troop types with a common rank.
class IRankInfoProvider : public Interface {
public:
    virtual bool IsRankVisible(TroopsOwnerType owner) const = 0;
    virtual UnitRank GetRank(const UserReadGuard& user, const TroopsTier& tier) const = 0;
    virtual bool HasBattleExp(TroopsOwnerType owner) const = 0;
};

/// Provides the current ranks of the player's own troops.
class UnitRankInfoProvider : public Implements<Object, IRankInfoProvider> {
public:
    explicit UnitRankInfoProvider(bool showBattleExp) : _showBattleExp(showBattleExp) {}
    bool IsRankVisible(TroopsOwnerType owner) const override;
    UnitRank GetRank(const UserReadGuard& user, const TroopsTier& tier) const override;
    bool HasBattleExp(TroopsOwnerType) const override { return _showBattleExp; }

private:
    const bool _showBattleExp;
};

/// Provides a fixed rank without experience. If the rank is 0, it isn't shown.
class SimpleUnitRankInfoProvider : public Implements<Object, IRankInfoProvider> {
public:
    explicit SimpleUnitRankInfoProvider(int32_t rank) : _rank(rank) {}
    bool IsRankVisible(TroopsOwnerType) const override { return _rank > 0; }
    UnitRank GetRank(const UserReadGuard&, const TroopsTier&) const override {
        return {.Level = _rank, .LevelToShow = _rank};
    }
    bool HasBattleExp(TroopsOwnerType) const override { return false; }

private:
    const int32_t _rank;
};

/// Provides the rank and the experience after a battle.
class BattleResultUnitRankInfoProvider : public Implements<Object, IRankInfoProvider> {
public:
    /// If `report` is null, provides only the rank `levelToShow`.
    BattleResultUnitRankInfoProvider(Ref<const TroopsTierBattleInfo> report, int32_t levelToShow)
        : _report(std::move(report)), _levelToShow(levelToShow) {}
    bool IsRankVisible(TroopsOwnerType) const override { return true; }
    UnitRank GetRank(const UserReadGuard& user, const TroopsTier& tier) const override;
    bool HasBattleExp(TroopsOwnerType owner) const override;

private:
    const Ref<const TroopsTierBattleInfo> _report;
    const int32_t _levelToShow;
};

/// The rank of a troop type. The player can raise it.
class UnitRankContext : public RefreshableContext {
    VANTREL_OBJECT(UnitRankContext)
public:
    BoolProperty HasRank, IsMaxLevel, CanLevelUp, HasBattleExp;
    /// True if the player can raise the rank or distribute points from the last upgrade.
    BoolProperty CanOpenUpgradeBuilding;
    IntProperty Rank, UnappliedPoints;
    LongProperty CurrentExp, NextLevelExp, IncrementExp;
    StringProperty CurrentExpString, NextLevelExpString;

    void Set(const Ref<const SceneObjectType>& troops, const Ref<IRankInfoProvider>& provider, TroopsOwnerType owner);
    virtual void OnLevelUpClicked();

protected:
    void SetTier(const Ref<const TroopsTier>& tier, const Ref<IRankInfoProvider>& provider, TroopsOwnerType owner);
    /// Returns the tier, or null if the troops have no ranks.
    const Ref<const TroopsTier>& Tier() const noexcept { return _tier; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const TroopsTier> _tier;
    Ref<IRankInfoProvider> _provider;
    TroopsOwnerType _owner{};
};

}
