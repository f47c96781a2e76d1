#pragma once

#include "base/List.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class UserNote;

class UserGetNotesInput : public Object {
    VANTREL_OBJECT(UserGetNotesInput)
    List<int64_t> UserIds;
    List<String> UserSocialIds;
};

class UserGetNotesOutput : public Object {
    VANTREL_OBJECT(UserGetNotesOutput)
    List<Ref<UserNote>> Notes;

    UserGetNotesOutput() noexcept;
    ~UserGetNotesOutput() override;
};

/// Loads the public data of players by their ids or social network accounts. Stores it in the cache if `updateNotes` is
/// true. Succeeds without a request if the list is empty.
class UserGetNotesCmd : public GameCmd<UserGetNotesCmd, UserGetNotesInput, UserGetNotesOutput> {
public:
    UserGetNotesCmd(const List<int64_t>& userIds, bool updateNotes);
    UserGetNotesCmd(const List<String>& userSocialIds, bool updateNotes);

    /// Returns the loaded public data of the players, or null if there is none.
    List<Ref<UserNote>> Notes() const;

protected:
    bool OnStarting() override;
    void OnOk(const Ref<UserGetNotesOutput>& output) override;

private:
    UserGetNotesCmd(const List<int64_t>& userIds, const List<String>& userSocialIds, bool updateNotes);

    const bool _updateNotes;
};

}
