#include "model/messages/NotificationWrapper.h"

#include <algorithm>

#include "model/config/StaticData.h"
#include "model/config/StaticNotificationData.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/PreferenceByCategory.h"
#include "model/player/UserGameData.h"
#include "model/player/UserUIData.h"

namespace vantrel {

NotificationWrapperReadOnly::NotificationWrapperReadOnly(UserWrapper& owner)
    : FeatureWrapper(owner), _normalizationTime(GameData().NormalizationTime) {}

Ref<BaseNotification> NotificationWrapperReadOnly::Dequeue() {
    if (_notifications.Count() == 0) return nullptr;
    const auto oldest = _notifications.First();
    _notifications.RemoveAt(0);
    return oldest;
}

bool NotificationWrapperReadOnly::IsEnabled() const {
    const auto& data = GameData().EngineNotificationData;
    return !data || !data->InternalNotificationSettings ||
           !data->InternalNotificationSettings.GetValueOrDefault(AllDisabled);
}

NotificationState NotificationWrapperReadOnly::GetNotificationState(int32_t typeId) const {
    const auto& data = GameData().EngineNotificationData;
    return data && data->NotificationSettings ? data->NotificationSettings.GetValueOrDefault(typeId)
                                              : NotificationState::Enabled;
}

NotificationState NotificationWrapperReadOnly::GetStateForGroup(int32_t group) const {
    auto state = NotificationState::Enabled;
    const auto data = StaticData::Current()->GetNotificationGroupData(group);
    if (!data || !data->NotificationTypes) return state;
    for (const int32_t typeId : data->NotificationTypes) state = std::max(state, GetNotificationState(typeId));
    return state;
}

void NotificationWrapper::Enqueue(const Ref<BaseNotification>& notification) {
    _notifications.Add(notification);
    NotificationAdded.Enqueue();
}

void NotificationWrapper::Enqueue(const List<Ref<BaseNotification>>& notifications) {
    if (notifications.IsNullOrEmpty()) return;
    _notifications.AddRange(notifications);
    NotificationAdded.Enqueue();
}

void NotificationWrapper::Enqueue(const Ref<BaseNotification>& notification, DateTime time) {
    if (time > _normalizationTime) Enqueue(notification);
}

void NotificationWrapper::SetNormalizationTime(DateTime time) noexcept {
    _normalizationTime = std::max(_normalizationTime, time);
}

void NotificationWrapper::FlushSideNotifications() {
    Enqueue(_sideNotifications);
    _sideNotifications.Clear();
}

void NotificationWrapper::SaveInGameSettings(const Dictionary<int32_t, bool>& enabledByType) {
    if (!enabledByType) return;
    auto& data = GameData().EngineNotificationData;
    if (!data) data = New<EngineNotificationData>();
    data->InternalNotificationSettings = enabledByType;
}

void NotificationWrapper::SavePushSettings(const Dictionary<int32_t, NotificationState>& states) {
    if (!states) return;
    auto& data = GameData().EngineNotificationData;
    if (!data) data = New<EngineNotificationData>();
    data->NotificationSettings = states;
}

void NotificationWrapper::SavePreferences(const List<Ref<PreferenceByCategory>>& preferences) {
    if (!preferences) return;
    auto& ui = GameData().UiData;
    if (!ui) ui = New<UserUIData>();
    auto& settings = ui->UserNotificationSettings;
    if (!settings) settings = New<UserNotificationPreferenceData>();
    settings->Preferences = Dictionary<int32_t, Ref<UserNotificationPreference>>::New();
    for (const auto& item : preferences)
        settings->Preferences.Set(static_cast<int32_t>(item->Category), item->Preference);
}

}
