#pragma once

#include "screens/market/MarketFormContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for something that defends the base. Shows its bonus, and has a button if the player can improve it.
class DefenceSourceContext : public SimpleContext {
    VANTREL_OBJECT(DefenceSourceContext)
public:
    StringProperty Name;
    /// The name of a picture in the folder `Pictures`.
    StringProperty Picture;
    /// The bonus and the power that the source adds, for example "+12.5%, power 340".
    StringProperty Bonuses;
    StringProperty AdditionalText;
    BoolProperty ShowButton;

    struct State {
        String Name;
        String Picture;
        /// The bonus for all defenders in percent.
        std::optional<double> Base = {};
        /// The additional defence power.
        std::optional<double> Power = {};
        String Hint = "";
        /// Opens the screen where the player can improve this defence. Null if that isn't possible.
        Action<> OnClick = nullptr;
    };
    void Set(const State& state);
    void OnClick() { _onClick.SafeInvoke(); }

private:
    Action<> _onClick;
};

/// The tab with everything that defends the base.
class DefenseCenterStatsTabContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterStatsTabContext)
public:
    /// Functions that open the tab with the protocols and the tab with a type of traps.
    struct Links {
        Action<> OpenBonuses;
        Action<int32_t> OpenTraps;
    };
    DefenseCenterStatsTabContext() = default;
    explicit DefenseCenterStatsTabContext(Links links) : _links(std::move(links)) {}

    // `TotalBase` is the bonus for all defenders in percent. The others are defence powers: `TotalArmy` of the
    // buildings and the outposts, and `TotalTraps` of the traps.
    StringProperty TotalBase;
    LongProperty TotalArmy, TotalTraps;
    Child<ContextList<DefenceSourceContext>> BaseDefenceBonusDescriptionList;
    /// Items that strengthen the defence of the base for a limited time.
    Child<ContextList<MarketOfferContext>> SectorDeffenseBonuses;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    const Links _links;
};

}
