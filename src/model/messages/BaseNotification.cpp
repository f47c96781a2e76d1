/*
 * Compares exact runtime classes, so a subclass or null doesn't match.
 */
#include "model/messages/BaseNotification.h"

#include <typeinfo>

namespace vantrel {

bool BaseNotification::HasSameType(const UserReadGuard&, const Ref<BaseNotification>& other) const {
    return other && typeid(*this) == typeid(*other);
}

}
