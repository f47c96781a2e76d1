#include "model/messages/ChatNotices.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceNotification.h"
#include "model/alliance/AllianceResources.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/MapPos.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ServerNotification.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localized.h"

namespace vantrel {

static constinit Logger Log("ChatNotices");

/// Reads a notification from the text of a message. Returns null if the text isn't valid.
static Ref<ServerNotification> BuildNotification(const ChatMessage& message) {
    try {
        return JsonMain::FromJsonStr<ServerNotification>(message.Text);
    } catch (const Exception&) {
        Log.Error(Format("Notice {0} can't be read", message.Id), ExceptionRef::Current());
        return nullptr;
    }
}

/// The server sends notifications as chat messages of hidden rooms, with JSON as their text. Adds the notifications in
/// these messages to `notices`. Some notifications are about events in the player's alliance. Returns readable messages
/// about these events for the alliance's chat.
List<Ref<ChatMessage>> ChatNotices::Read(const List<Ref<ChatMessage>>& messages,
                                         List<Ref<ServerNotification>>& notices) {
    auto eventMessages = List<Ref<ChatMessage>>::New();
    if (!messages) return eventMessages;
    for (const auto& message : messages) {
        const auto notice = BuildNotification(*message);
        if (!notice) continue;
        notices.Add(notice);
        if (!notice->AllianceNotifications) continue;
        // One notification can contain several events, and the message about each event needs an id of its own.
        // Messages from the server have positive ids, so use negative ones here. For example, the events in message 100
        // get the ids -101, -102 and so on.
        int64_t nextId = -message->Id - 1;
        for (const auto& allianceNotice : notice->AllianceNotifications) {
            const String text = BuildMessage(*allianceNotice);
            if (text.IsNull()) continue;
            const int64_t id = nextId;
            --nextId;
            // The chat doesn't show the event if its translation is empty. But the event still uses up an id, so that
            // the ids of the other events don't depend on the player's language.
            if (text == "") continue;
            const auto eventMessage = New<ChatMessage>(*message);
            eventMessage->Id = id;
            eventMessage->Text = text;
            eventMessage->AdministrativeMessage = New<AdministrativeChatMessage>();  // marks it as an event
            eventMessages.Add(eventMessage);
        }
    }
    return eventMessages;
}

String ChatNotices::BuildMessage(const AllianceNotification& notice) {
    const auto& data = notice.Data;
    if (!data) return nullptr;
    const auto& resources = data->AllianceResources;
    switch (notice.Type) {
        using enum AllianceNotificationType;
    case CityTechnologyUpgradeFinished: {
        const auto& cities = StaticData::Current()->AllianceCityData;
        if (!data->TechId || !data->Level || !cities) return nullptr;
        const auto type = cities->GetTechnologyType(*data->TechId);
        if (!type) return nullptr;
        return Localized("allianceChat-technology-upgradeFinished", LocalizedText::TextOf(type->Name),
                         *data->Level);
    }
    case CityUpgradeFinished:
        return data->Level ? Localized("allianceChat-city-upgradeFinished", *data->Level) : nullptr;
    case CityCreated: return data->Position ? Localized("allianceChat-city-created", data->Position) : nullptr;
    case CityTeleported:
        return data->Position ? Localized("allianceChat-city-teleported", data->Position) : nullptr;
    case CityDowngraded:
        if (!resources || !data->Level) return nullptr;
        return Localized("allianceChat-city-downgraded", *data->Level, resources->Cash);
    case CityUpgradeInterrupted:
        return resources ? Localized("allianceChat-city-upgradeInterrupted", resources->Cash) : nullptr;
    default: return nullptr;
    }
}

}
