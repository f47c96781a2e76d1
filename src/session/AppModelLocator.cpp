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
VANTREL_LOCATOR(AppModel, App, 3, 14, 16, 17, 18, 24) {
    locator.Register<IChatRoomValidator, SocialChatRoomValidator>();
    locator.Register<IIgnoreBonusTroopsService, SocialIgnoreBonusTroopsService>();
    locator.Register<IQuestFilter, SocialQuestFilter>();
}

}
