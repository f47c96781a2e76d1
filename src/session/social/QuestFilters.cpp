/*
 * Decides by a quest's prototype ID alone whether the quest can be skipped while Facebook isn't
 * initialized.
 */
#include "session/social/QuestFilters.h"

#include "core/AppModel.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"

namespace vantrel {

bool MobileQuestFilter::CanSkip(const QuestState& state) const {
    if (AppModel::Social().Facebook->IsInitialized()) return false;
    // A quest that isn't in this list is kept even without Facebook.
    return state.PrototypeId == FeatureQuestId::FbInviteFriendPrototypeId ||
           state.PrototypeId == FeatureQuestId::ViralityAchievement ||
           state.PrototypeId == FeatureQuestId::BindAccount || state.PrototypeId == FluentQuestId::CreateFacebookId;
}

}
