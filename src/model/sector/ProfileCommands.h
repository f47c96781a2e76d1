#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/market/ItemPayment.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

// Commands for the public profile of the player: name, avatar and flag.

namespace vantrel {

class SetCountryCodeInput : public Object {
    VANTREL_OBJECT(SetCountryCodeInput)
    String Code;
};

/// Sets the player's flag. Null removes it.
class SetCountryCodeCmd : public UserEditCmd<SetCountryCodeCmd, SetCountryCodeInput, Void> {
public:
    explicit SetCountryCodeCmd(const String& code);

protected:
    void Validate(const UserReadGuard& user, const Ref<SetCountryCodeInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SetCountryCodeInput>& input) override;

private:
    String _code;  // in the spelling of the configuration
};

/// Sets the player's name, which is also the name of the base (sector), for free. The game offers this when it asks for
/// the name the first time.
class SetSectorNameCmd : public UserEditCmd<SetSectorNameCmd, String, Void> {
public:
    explicit SetSectorNameCmd(const String& name);

protected:
    void Validate(const UserReadGuard& user, const String& name) override;
    void PreEdit(UserEditGuard& user, const String& name) override;
};

class SetSectorNameForItemInput : public Object {
    VANTREL_OBJECT(SetSectorNameForItemInput)
    String Name;
    bool BuyBlackMarketItem = false;
};

/// Renames the player and thereby the base (sector). This uses up an item. Until the server has confirmed the new name,
/// a placeholder is shown.
class SetSectorNameForItemCmd : public UserEditCmd<SetSectorNameForItemCmd, SetSectorNameForItemInput, Void> {
public:
    SetSectorNameForItemCmd(const String& name, bool buyItem);

protected:
    void Validate(const UserReadGuard& user, const Ref<SetSectorNameForItemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SetSectorNameForItemInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<SetSectorNameForItemInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<SetSectorNameForItemInput>& input) override;

private:
    ItemPayment _payment;
};

class SetAvatarInput : public Object {
    VANTREL_OBJECT(SetAvatarInput)
    String AvatarId;
    bool BuyBlackMarketItem = false;
};

class SetAvatarCmd : public UserEditCmd<SetAvatarCmd, SetAvatarInput, Void> {
public:
    /// `avatar` is the index of an `AvatarInfo`.
    SetAvatarCmd(const String& avatar, bool buyItem);

protected:
    void Validate(const UserReadGuard& user, const Ref<SetAvatarInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SetAvatarInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<SetAvatarInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<SetAvatarInput>& input) override;

private:
    ItemPayment _payment;
};

class CheckUserNameNotTakenOutput : public Object {
    VANTREL_OBJECT(CheckUserNameNotTakenOutput)
    bool InvalidName = false;
    bool Taken = false;
    List<String> AlternativeNames;  // similar names that nobody has yet
};

/// Asks the server whether another player already has this name. The constructor throws if the name is empty.
class CheckUserNameNotTakenCmd : public GameCmd<CheckUserNameNotTakenCmd, String, CheckUserNameNotTakenOutput> {
public:
    explicit CheckUserNameNotTakenCmd(const String& newName);
};

/// Renames the player if the name is valid and no other player has it. Otherwise the result contains the reason.
class TrySetSectorNameCmd : public WrapperCmd<TrySetSectorNameCmd, String, CheckUserNameNotTakenOutput> {
public:
    explicit TrySetSectorNameCmd(const String& newName) : TrySetSectorNameCmd("TrySetSectorNameCmd", newName) {}
    void Execute() override;

protected:
    TrySetSectorNameCmd(const char* tag, const String& newName) : WrapperCmd(tag) { Dto = newName; }
    virtual void Rename();
    template <class TCmd>
    void Finish(const Ref<TCmd>& cmd);
};

class TrySetSectorNameForItemCmd : public TrySetSectorNameCmd {
public:
    TrySetSectorNameForItemCmd(const String& newName, bool buyItem)
        : TrySetSectorNameCmd("TrySetSectorNameForItemCmd", newName), _buyItem(buyItem) {}

protected:
    void Rename() override;

private:
    const bool _buyItem;
};

}
