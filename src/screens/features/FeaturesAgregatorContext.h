#pragma once

#include "base/Enum.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

VANTREL_ENUM(FeatureTypes, int32_t,
    Generals = 0, WisdomPoints = 1, SkillPoints = 2, Dragon = 3, Champion = 4, Bunker = 5, Research = 6, Settings = 7,
    Alliances = 8, BlackMarket = 9, TroopsTraining = 10, Raids = 11, TemporaryEvents = 12, Ranking = 13, News = 14)

/// Leads to a part of the game, or tells what the player needs for it.
class FeatureItemContext : public SimpleContext {
    VANTREL_OBJECT(FeatureItemContext)
    IntProperty FeatureTypeId;
    StringProperty Name;
    BoolProperty IsDisabled;
    IntProperty Amount;    // of what is new there
    BoolProperty HasNews;  // as a discount, or a reward to be claimed
    /// The alliance will be closed, as nobody plays for it.
    BoolProperty IsShutdown;

    void Set(const UserReadGuard& user, FeatureTypes type);
    void OnClick();
    /// Offers to build what is missing, or tells what else it takes.
    static void Explain(FeatureTypes type);

private:
    void ShowNews(const UserReadGuard& user, FeatureTypes type);
};

/// The way to everything in the game.
class FeaturesAgregatorContext : public FormContextBase {
    VANTREL_OBJECT(FeaturesAgregatorContext)
    Child<ContextList<FeatureItemContext>> Features;

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
