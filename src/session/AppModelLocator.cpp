/*
 * Registers services of the game model. Three are registered under an interface, so code that asks
 * for them needn't know the mobile class behind it.
 */
#include "core/Locator.h"
#include "model/map/AskedNotes.h"
#include "model/map/IgnoreBonusTroopsService.h"
#include "model/messages/ChatRoomValidator.h"
#include "session/social/QuestFilters.h"

namespace vantrel {

VANTREL_LOCATOR(AppModel, Core) {
    locator.Register<AskedNotes>();
    locator.Register<IChatRoomValidator, MobileChatRoomValidator>();
    locator.Register<IIgnoreBonusTroopsService, MobileIgnoreBonusTroopsService>();
    locator.Register<IQuestFilter, MobileQuestFilter>();
}

}
