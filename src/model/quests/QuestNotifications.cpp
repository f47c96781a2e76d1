/*
 * Tells whether two notifications announce the same thing: the other one must be of the same class
 * and match in quest kind, quest or group.
 */
#include "model/quests/QuestNotifications.h"

#include "model/quests/QuestState.h"

namespace vantrel {

bool DailyQuestCompletedNotification::HasSameType(const UserReadGuard&, const Ref<BaseNotification>& other) const {
    const auto same = other.As<DailyQuestCompletedNotification>();
    // Two empty optionals are equal, so without the first check, quests without a kind would
    // match.
    return same && QuestKind && QuestKind == same->QuestKind;
}

bool QuestAwardReceivedNotification::HasSameType(const UserReadGuard&, const Ref<BaseNotification>& other) const {
    const auto same = other.As<QuestAwardReceivedNotification>();
    return same && QuestStateRef == same->QuestStateRef;
}

bool PeriodicQuestCompletedNotification::HasSameType(const UserReadGuard& user,
                                                     const Ref<BaseNotification>& other) const {
    const auto same = other.As<PeriodicQuestCompletedNotification>();
    // Both references are checked before `Get()` reads the groups.
    return same && !QuestStateRef.IsNull() && !same->QuestStateRef.IsNull() &&
           QuestStateRef.Get(user)->PeriodicQuestGroupId == same->QuestStateRef.Get(user)->PeriodicQuestGroupId;
}

}
