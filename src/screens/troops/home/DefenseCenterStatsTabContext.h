#pragma once

#include "screens/market/MarketFormContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for something that defends the base. Shows its bonus, and has a button if the player can improve it.
class DefenceSourceContext : public Context {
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
        /// The source's own defence power, for example the power of the traps.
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
    /// Functions that switch to another tab of the screen. `OpenBonuses` opens the tab with the protocols. `OpenTraps`
    /// opens the tab with the traps, and scrolls to the given type of trap.
    struct Links {
        Action<> OpenBonuses;
        Action<int32_t> OpenTraps;
    };
    DefenseCenterStatsTabContext() = default;
    explicit DefenseCenterStatsTabContext(Links links) : _links(std::move(links)) {}

    // `TotalBase` is the bonus for all defenders in percent. `TotalArmy` is the total defence power of the buildings
    // and the outposts. `TotalTraps` is the total defence power of the traps.
    StringProperty TotalBase;
    LongProperty TotalArmy, TotalTraps;
    Child<ContextList<DefenceSourceContext>> BaseDefenceBonusDescriptionList;
    /// Items that strengthen the defence of the base for a limited time.
    Child<ContextList<MarketOfferContext>> SectorDefenceBonuses;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    const Links _links;
};

}
