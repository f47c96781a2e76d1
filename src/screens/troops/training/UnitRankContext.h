#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObjectType;
class TroopsTier;
class TroopsTierBattleInfo;
enum class TroopsOwnerType : int32_t;

struct UnitRank {
    int32_t Level = 1;
    /// The rank that the screen shows. It only differs from `Level` in battle reports that add up the troops of several
    /// players. They show the highest rank of these players.
    int32_t LevelToShow = 1;
    /// True if the troops can rise to the next rank now.
    bool CanLevelUp = false;
    /// Each new rank brings points for improving the troops. This is the number of points that the player hasn't used
    /// yet.
    int32_t UnappliedPoints = 0;
    double CurrentExp = 0, NextLevelExp = 0;
    /// The experience that the troops gained in a battle, or 0 if the rank isn't from a battle report.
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

/// Provides a fixed rank without experience, for example for the troops of an ally. Rank 0 means that the troops belong
/// to several players with different ranks, so no rank is shown.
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

/// Provides the rank that troops had in a battle, and their experience after it.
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

/// Shows the rank of a troop type and its experience. A button opens the building where the player raises the rank.
class UnitRankContext : public RefreshableContext {
    VANTREL_OBJECT(UnitRankContext)
public:
    BoolProperty HasRank, IsMaxLevel, CanLevelUp, HasBattleExp;
    /// True if the player can raise the rank, or still has points for improving the troops.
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
