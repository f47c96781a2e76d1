#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class CharacterInfo;

/// Does the work of the commands that change the player's character. A change uses up an item and may cost resources.
class CharacterChange {
public:
    CharacterChange(int32_t characterId, bool changeAvatarIfDeleted);

    void Validate(const UserReadGuard& user);
    /// Changes the character now. Returns the step that undoes this.
    Action<UserEditGuard&> Apply(UserEditGuard& user) const;
    void Notify(UserEditGuard& user) const;
    void Report() const { _payment.Report(); }

private:
    const int32_t _characterId;
    const bool _changeAvatarIfDeleted;
    Payment _payment;
    Ref<const CharacterInfo> _character;
    String _avatar;  // fits the new character
};

template <class Self, class TIn>
class BaseSetRaceAndGenderCmd : public UserEditCmd<Self, TIn, Void> {
protected:
    BaseSetRaceAndGenderCmd(const char* method, const Held<TIn>& input, int32_t characterId, bool changeAvatarIfDeleted)
        : BaseSetRaceAndGenderCmd::UserEditCmd(method, input), _change(characterId, changeAvatarIfDeleted) {}

    void Validate(const UserReadGuard& user, const Held<TIn>&) override { _change.Validate(user); }
    void PreEdit(UserEditGuard& user, const Held<TIn>&) override { this->AddUndo(_change.Apply(user)); }
    void Edit(UserEditGuard& user, const Held<TIn>&) override { _change.Notify(user); }
    void Finish(UserEditGuard&, const Held<TIn>&) override { _change.Report(); }

private:
    CharacterChange _change;
};

/// Changes the player's character. Also replaces the avatar if it doesn't fit the new character.
class SetRaceAndGenderCmd : public BaseSetRaceAndGenderCmd<SetRaceAndGenderCmd, int32_t> {
public:
    explicit SetRaceAndGenderCmd(int32_t characterId)
        : BaseSetRaceAndGenderCmd("SetRaceAndGender", characterId, characterId, /*changeAvatarIfDeleted=*/false) {}
};

class SetRaceAndGenderExInput : public Object {
    VANTREL_OBJECT(SetRaceAndGenderExInput)
    int32_t CharacterId = 0;
    bool ChangeAvatarIfDeleted = false;

    SetRaceAndGenderExInput() = default;
    SetRaceAndGenderExInput(int32_t characterId, bool changeAvatarIfDeleted)
        : CharacterId(characterId), ChangeAvatarIfDeleted(changeAvatarIfDeleted) {}
};

/// Changes the player's character. Replaces the avatar if it doesn't fit the new character, and optionally also if the
/// game no longer contains the avatar.
class SetRaceAndGenderExCmd : public BaseSetRaceAndGenderCmd<SetRaceAndGenderExCmd, SetRaceAndGenderExInput> {
public:
    SetRaceAndGenderExCmd(int32_t characterId, bool changeAvatarIfDeleted)
        : BaseSetRaceAndGenderCmd("SetRaceAndGenderEx",
                                  New<SetRaceAndGenderExInput>(characterId, changeAvatarIfDeleted), characterId,
                                  changeAvatarIfDeleted) {}
};

}
