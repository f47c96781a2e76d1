#include "model/player/UserWrapper.h"

#include "model/player/FeatureWrappers.h"
#include "model/player/User.h"

namespace vantrel {

UserWrapper::UserWrapper(Ref<vantrel::User> user, List<int64_t> friendIds)
    : User(std::move(user)), FriendIds(std::move(friendIds)) {}

UserWrapper::~UserWrapper() = default;

void UserWrapper::SetUp() {
#define X(Property, Field, Editable, ReadOnly) Field = New<vantrel::Editable>(*this);
    VANTREL_USER_WRAPPERS(X)
#undef X
}

}
