#pragma once

#include "base/Enum.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

VANTREL_ENUM(FeatureTypes, int32_t,
    Generals = 0, WisdomPoints = 1, SkillPoints = 2, Dragon = 3, Champion = 4, Bunker = 5, Research = 6, Settings = 7,
    Alliances = 8, BlackMarket = 9, TroopsTraining = 10, Raids = 11, TemporaryEvents = 12, Ranking = 13, News = 14)

/// A button that opens a part of the game. If the player can't use this part yet, a click shows a message that says
/// why.
class FeatureItemContext : public Context {
    VANTREL_OBJECT(FeatureItemContext)
    IntProperty FeatureTypeId;
    StringProperty Name;
    BoolProperty IsDisabled;
    IntProperty Amount;    // number of new things
    BoolProperty HasNews;  // for example a discount or a reward to collect
    BoolProperty HasReward;
    /// Only for the feature `Alliances`: true if the alliance will be deleted because its members are inactive.
    BoolProperty IsShutdown;

    void Set(const UserReadGuard& user, FeatureTypes type);
    void OnClick();
    /// Shows a message that says why the player can't use this feature yet. If a building is missing, offers to build
    /// it.
    static void Explain(FeatureTypes type);

private:
    void ShowNews(const UserReadGuard& user, FeatureTypes type);
};

/// The screen with buttons for all parts of the game.
class FeaturesAggregatorContext : public FormContextBase {
    VANTREL_OBJECT(FeaturesAggregatorContext)
    Child<ContextList<FeatureItemContext>> Features;

    void OnSettingsClick();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

}
