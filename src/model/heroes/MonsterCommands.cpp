#include "model/heroes/MonsterCommands.h"

#include "base/Register.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/GeneralRules.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(SendGeneralToMonsterInput, Object,
    FIELD(GeneralId, "g"),
    FIELD(MonsterId, "m"))

static Ref<const StaticMonsterData> Configuration() { return StaticData::Current()->MonsterData; }

void RefillEnergyCmd::Validate(const UserReadGuard& user) {
    GeneralRules::RequireEnabled();
    _payment.Require(user, Configuration()->EnergyRefillPrice, "Not enough resources for refill");
}

/// Takes the price and refills the player's energy at once. Both are undone if the server refuses.
void RefillEnergyCmd::PreEdit(UserEditGuard& user) {
    AddUndo(_payment.Pay(user));
    const auto setEnergy = [](UserEditGuard& user, double points) {
        user.Generals().Monsters().SetEnergyPoints(points);
        user.Generals().OnChanged.Enqueue();
    };
    AddUndo(Change(user, user.Generals().Monsters().EnergyPoints(), Configuration()->MaxEnergyPoints, setEnergy));
}

void RefillEnergyCmd::Finish(UserEditGuard& user) {
    user.Notifications().Enqueue(New<GeneralEnergyRestoredNotification>());
}

/// Creates a command that sends a general to attack a monster on the map.
SendGeneralToMonsterCmd::SendGeneralToMonsterCmd(int64_t generalId, int64_t monsterId)
    : UserEditCmd("SendGeneralToMonster", MakeInput<SendGeneralToMonsterInput>([&](auto& input) {
                      input.GeneralId = generalId;
                      input.MonsterId = monsterId;
                  })) {}

/// Checks if a general can attack a monster on the map. Each attack costs energy, which recovers with time.
void SendGeneralToMonsterCmd::Validate(const UserReadGuard& user, const Ref<SendGeneralToMonsterInput>& input) {
    GeneralRules::RequireEnabled(ErrorCode::Generic_FunctionalityIsDisabled);
    GeneralRules::RequireCollection(user);
    if (user.Generals().Monsters().EnergyPoints() < Configuration()->MonsterHitPrice)
        throw ClientLogicException(ErrorCode::Generals_NotEnoughEnergy, "Not enough energy to send general");
    const auto monster = user.Generals().Monsters().Get(input->MonsterId);
    if (!monster) throw ClientLogicException(ErrorCode::Generals_MonsterNotFound, "Monster not found");
    const auto general = GeneralRules::Require(user, input->GeneralId);
    GeneralRules::RequireAlive(*general);
    GeneralRules::RequireHome(user, general->Id);
    if (monster->HpLeft <= 0) throw ClientLogicException(ErrorCode::Generals_MonsterIsDead, "Monster is dead");
}

/// Called when the server has answered. Takes the energy for the attack and shows the general on the map. Generals can
/// be active, which means that they stay in the base and strengthen it. This general leaves the base, so the general is
/// deactivated.
void SendGeneralToMonsterCmd::Edit(UserEditGuard& user, const Ref<SendGeneralToMonsterInput>& input,
                                   const Ref<Unit>& unit) {
    if (!unit) return;  // the server has sent no general to the monster
    user.Units().Add(unit);
    auto& monsters = user.Generals().Monsters();
    monsters.SetEnergyPoints(monsters.EnergyPoints() - Configuration()->MonsterHitPrice);
    if (const auto general = user.Generals().Get(input->GeneralId)) {
        user.Generals().Deactivate(*general);
        user.Generals().SetLastUsedGeneral(*general, *unit);
    }
    user.Units().Sent(*unit);
    user.Effect().Sent(*unit);
    monsters.OnChanged.Enqueue();
}

}
