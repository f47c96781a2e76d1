/*
 * Registers the default chat room validator and bonus troops service for the core, and another
 * chat room validator for the app numbers listed.
 */
#include "core/Locator.h"
#include "model/map/IgnoreBonusTroopsService.h"
#include "model/messages/ChatRoomValidator.h"

namespace vantrel {

VANTREL_LOCATOR(AppModel, Core) {
    locator.Register<IChatRoomValidator, MobileChatRoomValidator>();
    locator.Register<IIgnoreBonusTroopsService, MobileIgnoreBonusTroopsService>();
}
VANTREL_LOCATOR(AppModel, App, 3, 14, 16, 17, 18, 24) {
    locator.Register<IChatRoomValidator, SocialChatRoomValidator>();
}

}
