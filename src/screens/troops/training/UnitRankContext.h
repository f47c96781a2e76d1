#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObjectType;
class TroopsTier;
class TroopsTierBattleInfo;
enum class TroopsOwnerType : int32_t;

struct UnitRank {
    int32_t Level = 1;
    /// Troops may have fought at another one.
    int32_t LevelToShow = 1;
    /// Of the next level all but the experience is there.
    bool CanLevelUp = false;
    int32_t UnappliedPoints = 0;
    double CurrentExp = 0, NextLevelExp = 0;
    /// What a battle brought.
    double IncrementExp = 0;
};

/// Knows the rank of a tier of troops.
class IRankInfoProvider : public Interface {
public:
    virtual bool IsRankVisible(TroopsOwnerType owner) const = 0;
    virtual UnitRank GetRank(const UserReadGuard& user, const TroopsTier& tier) const = 0;
    virtual bool HasBattleExp(TroopsOwnerType owner) const = 0;
};

/// Of the player's own troops as they are.
class UnitRankInfoProvider : public Implements<Object, IRankInfoProvider> {
public:
    explicit UnitRankInfoProvider(bool showBattleExp) : _showBattleExp(showBattleExp) {}
    bool IsRankVisible(TroopsOwnerType owner) const override;
    UnitRank GetRank(const UserReadGuard& user, const TroopsTier& tier) const override;
    bool HasBattleExp(TroopsOwnerType) const override { return _showBattleExp; }

private:
    const bool _showBattleExp;
};

/// One that is told, without experience; 0 for none.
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

/// As a battle left it.
class BattleResultUnitRankInfoProvider : public Implements<Object, IRankInfoProvider> {
public:
    /// The report may be absent.
    BattleResultUnitRankInfoProvider(Ref<const TroopsTierBattleInfo> report, int32_t levelToShow)
        : _report(std::move(report)), _levelToShow(levelToShow) {}
    bool IsRankVisible(TroopsOwnerType) const override { return true; }
    UnitRank GetRank(const UserReadGuard& user, const TroopsTier& tier) const override;
    bool HasBattleExp(TroopsOwnerType owner) const override;

private:
    const Ref<const TroopsTierBattleInfo> _report;
    const int32_t _levelToShow;
};

/// The rank of a kind of troops, and the way to raise it.
class UnitRankContext : public RefreshableContext {
    VANTREL_OBJECT(UnitRankContext)
public:
    BoolProperty HasRank, IsMaxLevel, CanLevelUp, HasBattleExp;
    /// The next rank can be had, or points of the last one given.
    BoolProperty CanOpenUpgradeBuilding;
    IntProperty Rank, UnappliedPoints;
    LongProperty CurrentExp, NextLevelExp, IncrementExp;
    StringProperty CurrentExpString, NextLevelExpString;

    void Set(const Ref<const SceneObjectType>& troops, const Ref<IRankInfoProvider>& provider, TroopsOwnerType owner);
    virtual void OnLevelUpClicked();

protected:
    void SetTier(const Ref<const TroopsTier>& tier, const Ref<IRankInfoProvider>& provider, TroopsOwnerType owner);
    /// Null for troops without ranks.
    const Ref<const TroopsTier>& Tier() const noexcept { return _tier; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const TroopsTier> _tier;
    Ref<IRankInfoProvider> _provider;
    TroopsOwnerType _owner{};
};

}
