#pragma once

#include "screens/market/MarketFormContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Something that defends the sector: how much it helps, what can be improved, and the way there.
class DefenceSourceContext : public SimpleContext {
    VANTREL_OBJECT(DefenceSourceContext)
public:
    StringProperty Name;
    /// One of `Pictures`.
    StringProperty Picture;
    /// "+12.5%, power 340"
    StringProperty Bonuses;
    StringProperty AdditionalText;
    BoolProperty ShowButton;

    struct State {
        String Name;
        String Picture;
        /// More strength of all defenders, in percent.
        std::optional<double> Base = {};
        /// Power of its own.
        std::optional<double> Power = {};
        String Hint = "";
        /// Null when there is nothing to improve.
        Action<> OnClick = nullptr;
    };
    void Set(const State& state);
    void OnClick() { _onClick.SafeInvoke(); }

private:
    Action<> _onClick;
};

/// All that defends the sector.
class DefenseCenterStatsTabContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterStatsTabContext)
public:
    /// The way to the protocols, and to a type of traps.
    struct Links {
        Action<> OpenBonuses;
        Action<int32_t> OpenTraps;
    };
    DefenseCenterStatsTabContext() = default;
    explicit DefenseCenterStatsTabContext(Links links) : _links(std::move(links)) {}

    // Of all together. Those of traps are 0 where there are none.
    StringProperty TotalBase;
    LongProperty TotalArmy, TotalTraps;
    Child<ContextList<DefenceSourceContext>> BaseDefenceBonusDescriptionList;
    /// Items that make the sector stronger for a time.
    Child<ContextList<MarketOfferContext>> SectorDeffenseBonuses;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    const Links _links;
};

}
