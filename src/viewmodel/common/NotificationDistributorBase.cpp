/*
 * Keeps one handler for each notification type, keyed by the address of its `TypeInfo`, and
 * searches from the notification's own type towards its bases.
 */
#include "viewmodel/common/NotificationDistributorBase.h"

#include "base/Exception.h"
#include "base/text/Format.h"

namespace vantrel {

void NotificationDistributorBase::Add(const TypeInfo& type, Handler handler) {
    if (_handlers.ContainsKey(&type))
        throw InvalidOperationException(
            Format("Method for {0} has already been added to {1}.", type.Name(), GetType().Name()));
    _handlers.Add(&type, std::move(handler));
}

void NotificationDistributorBase::Distribute(const UserReadGuard& user, const Ref<BaseNotification>& notification) const {
    if (!notification) throw ArgumentNullException("notification");
    // The nearest type wins and ends the search. If no type has a handler, nothing happens.
    for (const auto* type = &notification->GetType(); type; type = type->base)
        if (const auto handler = _handlers.GetValueOrDefault(type)) return handler(user, *notification);
}

}
