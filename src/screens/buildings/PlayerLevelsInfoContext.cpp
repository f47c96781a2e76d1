#include "screens/buildings/PlayerLevelsInfoContext.h"

#include <algorithm>

#include "base/Register.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(PlayerLevelInfoDetailsItemContext, Context, FIELD(Name), FIELD(Description), FIELD(Picture))
VANTREL_TYPE(PlayerLevelInfoItemContext, Context, FIELD(Level), FIELD(IsEarned), FIELD(Items))
VANTREL_TYPE(PlayerLevelsInfoContext, FormContextBase, FIELD(Items), FIELD(Level), FIELD(ScrollIndex))

void PlayerLevelInfoItemContext::Set(const UserReadGuard& user, const List<OpenedFeature>& features) {
    Level.Set(features[0].ByUserLevel);
    IsEarned.Set(user.Experience().Level() >= Level);
    Items->Set(features);
}

void PlayerLevelsInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Lists the player levels that unlock features, with the features of each level. Scrolls to the next level that the
/// player hasn't reached yet.
void PlayerLevelsInfoContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-playerLevelsinfo-title");
    Level.Set(user.Experience().Level());
    auto levels = List<List<OpenedFeature>>::New();
    // The features are sorted by level. So start a new row when the level changes.
    for (const auto& feature : OpenedFeature::GetAll()) {
        if (levels.Count() == 0 || levels[levels.Count() - 1][0].ByUserLevel != feature.ByUserLevel)
            levels.Add(List<OpenedFeature>::New());
        levels[levels.Count() - 1].Add(feature);
    }
    Items->Set(user, levels.Select([](const auto& level) { return level.OrderBy(&OpenedFeature::Kind); }));
    const int32_t reachedCount = levels.Count([&](const auto& level) { return level[0].ByUserLevel <= Level; });
    ScrollIndex.Set(std::min(reachedCount, levels.Count() - 1));
}

}
