/*
 * Picks the quests to skip by comparing the prototype id with four fixed ids; the progress of the
 * quest plays no part.
 */
#include "model/quests/QuestFilter.h"

#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"

namespace vantrel {

bool MobileQuestFilter::CanSkip(const QuestState& state) const {
    return state.PrototypeId == FeatureQuestId::FbInviteFriendPrototypeId ||
           state.PrototypeId == FeatureQuestId::ViralityAchievement ||
           state.PrototypeId == FeatureQuestId::BindAccount || state.PrototypeId == FluentQuestId::CreateFacebookId;
}

}
