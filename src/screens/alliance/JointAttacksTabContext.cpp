/*
 * Fills the list of an alliance's joint attacks and the row for each of them. The tab filters and
 * sorts the attacks and hands them to `Items`. A row's `Set` stores only a reference and marks the
 * row as dirty; `Refresh` then computes the properties from the attack, its slots and the note of
 * its target, and ends with `RefreshOnNormalized` for what depends on the remaining time. Both
 * refresh methods and the cancel confirmation look the attack up through `_attack` again and do
 * nothing if it is gone.
 */
#include "screens/alliance/JointAttacksTabContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/forms/TroopsStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(JointAttackListItemContext, RefreshableContext,
    FIELD(AttackInitiator), FIELD(TargetNote), FIELD(AllianceEmblem), FIELD(AllianceEmblemVisibility),
    FIELD(EnemyIsNPC), FIELD(CanRemoveAttack), FIELD(IsGeneralsAvailable), FIELD(RankId), FIELD(Time),
    FIELD(SlotsQuantity), FIELD(SquadFullness), FIELD(BonusValue), FIELD(TotalOffence), FIELD(TotalDefence),
    FIELD(Rocks), FIELD(Papers), FIELD(Scissors), METHOD(RemoveAttack), METHOD(OpenDetails))
VANTREL_TYPE(AllianceJointAttacksTabContext, RefreshableContext,
    FIELD(Items), FIELD(CanInitiateCooperativeAttack), FIELD(IsEmpty), METHOD(FindTarget))

int64_t JointAttackListItemContext::KeyOf(const Ref<AllianceCooperativeAttack>& attack) { return attack->AttackId; }

void JointAttackListItemContext::Set(const UserReadGuard& user, const Ref<AllianceCooperativeAttack>& attack) {
    _attack = UserRef(user, attack);
    MarkAsDirty();
}

void JointAttackListItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

void JointAttackListItemContext::Refresh(const UserReadGuard& user) {
    const auto attack = _attack.Get(user);
    if (!attack) return;
    // Null as long as the note of the target isn't known. The row has no subscription to notes
    // itself; the tab listens to `NotesChanged`.
    const auto target = AppModel::LocationNotes().GetByTargetId(attack->TargetSectorId);
    TargetNote->Set(user, target);
    AttackInitiator->Set(attack->InitiatorUserId);
    CanRemoveAttack.Set(CooperativeAttacksHelper::CheckIfCanRemoveAttack(user, attack->InitiatorUserId));
    const auto initiator = user.Alliance().Membership().Members().FirstOrDefault(
        [&](const auto& member) { return member->UserId == attack->InitiatorUserId; });
    // Holds the name of the rank, not its number. It is empty if the initiator is no longer among
    // the members.
    RankId.Set(initiator ? AllianceInfoHelper::GetRankName(initiator->RankId) : "");

    // A slot counts as filled only with a user ID above 0, so a missing ID and 0 both mean a free
    // slot. With five slots, of which three have an opener and two of these a user, the text is
    // "2/3".
    int32_t filledSlots = 0, openedSlots = 0;
    for (const auto& slot : attack->Slots) {
        filledSlots += slot->UserId.value_or(0) > 0;
        openedSlots += slot->OpenerId.has_value();
    }
    SlotsQuantity.Set(Format("{0}/{1}", filledSlots, openedSlots));

    const auto troops = CooperativeAttacksHelper::GetCooperativeAttackData(attack->Slots);
    // In percent, and applied to the offence only: an offence of 1000 with a bonus of 25 is shown
    // as 1250, while the defence stays as it is.
    const double bonus =
        CooperativeAttacksHelper::GetActiveBonus(user, attack->BuffUsed, attack->BuffExpirationTime);
    TotalOffence.Set(FormatHelper::Amount(RoundHalfToEven(troops.Offence * (1 + bonus / 100))));
    TotalDefence.Set(FormatHelper::Amount(RoundHalfToEven(troops.Defence)));
    Rocks.Set(troops.Rocks);
    Papers.Set(troops.Papers);
    Scissors.Set(troops.Scissors);
    IsGeneralsAvailable.Set(Features()->Generals->Enabled);

    const auto limit = Limit::From(attack->MaxConsumption);
    // Rounded up before the text is chosen, so the thresholds apply to the number that the player
    // sees: 50.2% becomes 51 and takes the medium text, 89.2% becomes 90 and takes the last one.
    // The 0 for a missing limit is never shown.
    const double fullnessPercent = limit ? std::ceil(troops.Consumption / *limit * 100) : 0;
    if (!limit)
        SquadFullness.Set("");
    else if (fullnessPercent <= 50)
        SquadFullness.SetLocalizedValue("controls-jointAttackItem-squadFullnessFormat-low", fullnessPercent);
    else if (fullnessPercent < 90)
        SquadFullness.SetLocalizedValue("controls-jointAttackItem-squadFullnessFormat-medium", fullnessPercent);
    else
        SquadFullness.SetLocalizedValue("controls-jointAttackItem-squadFullnessFormat-hight", fullnessPercent);
    // A buff without an expiration time counts as active. One that expires exactly now doesn't.
    const bool isBuffed = !attack->BuffExpirationTime || *attack->BuffExpirationTime > user.Normalization().Time();
    const char* const bonusFormat = "forms-embassy-jointAttack-offenseBonus";
    BonusValue.Set(
        isBuffed ? CooperativeAttacksHelper::GetBonusText(attack->BuffUsed, bonusFormat, /*acceptEmptyResult=*/true)
                 : "");
    const auto ownerAllianceId = target ? target->OccupantAllianceId : std::nullopt;
    // Stays false while the note is missing, because it isn't known yet whether an alliance holds
    // the target.
    EnemyIsNPC.Set(target && !ownerAllianceId);
    // `SetAllianceEmblem` also fills the emblem. An owner ID exists only if `target` does, so
    // checking it first protects the dereference.
    AllianceEmblemVisibility.Set(ownerAllianceId &&
                                 CooperativeAttacksHelper::SetAllianceEmblem(*target, *AllianceEmblem));
    // The emblem couldn't be set, so wait for the alliance's data and refresh the row again. The
    // weak reference keeps the pending callback from prolonging the row's life.
    if (ownerAllianceId && !AllianceEmblemVisibility)
        MissingNotes::AwaitAlliance(*ownerAllianceId, [self = Weak(this)] {
            if (const auto row = self.Lock()) row->MarkAsDirty();
        });
    // Has to come after `CanRemoveAttack` is set above, because it may withdraw that permission
    // shortly before the departure.
    RefreshOnNormalized(user);
}

void JointAttackListItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    constexpr int32_t NonCancellableTime = 3;  // in seconds; an attack can't be cancelled shortly before it starts
    const auto attack = _attack.Get(user);
    if (!attack) return;
    const TimeSpan remainingTime = attack->DepartureTime - user.Normalization().Time();
    // Only ever turns the permission off; `Refresh` is what grants it. With exactly 3 seconds
    // left, cancelling is already disabled.
    if (remainingTime.TotalSeconds() <= NonCancellableTime) CanRemoveAttack.Set(false);
    Time.Set(FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Full));
}

/// Asks for a confirmation and then cancels the joint attack. Does nothing if the attack has ended in the meantime.
void JointAttackListItemContext::RemoveAttack() {
    const auto question = Warning(Localized("forms-jointAttackDetails-cancelAttackNowConfirmation"));
    // The lambda has its own copy of `_attack`, so the answer applies to the attack that the
    // question was about, even if `Set` gives the row another one meanwhile. The strong reference
    // keeps the row alive until then, since `Do` needs it.
    vantrel::Ask(question, [self = Ref(this), reference = _attack] {
        const auto user = AppModel::ReadUser();
        const auto attack = reference.Get(user);
        if (attack &&
            !CooperativeAttacksHelper::CheckIfAttackDisappeared(user, attack->InitiatorUserId, attack->AttackId))
            self->Do(New<CancelCooperativeAttackCmd>(attack->InitiatorUserId, attack->AttackId));
    });
}

void JointAttackListItemContext::OpenDetails() { AppViewModel::Forms()->Open(New<JointAttackDetailsState>(_attack)); }

void AllianceJointAttacksTabContext::FindTarget() {
    MapPosStruct home;
    // Without a position of the player, `home` keeps its default value and the map opens there.
    if (const auto own = AppModel::ReadUser().MapPos()) home = MapPosStruct(own);
    AppViewModel::Forms()->CloseSync();
    Service<MainSceneManager>()->OpenMap(home, GlobalMapStates::Towers);
}

void AllianceJointAttacksTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);  // notes of targets may arrive later
}

/// Lists the joint attacks whose troops haven't left yet.
void AllianceJointAttacksTabContext::Refresh(const UserReadGuard& user) {
    // Stays an empty list if there is no attack data, so the steps below need no null check.
    auto attacks = List<Ref<AllianceCooperativeAttack>>::New();
    if (const auto all = user.Alliance().CooperativeAttack().GetAllianceCooperativeAttacks())
        attacks = all.Where([&](const auto& attack) { return attack->DepartureTime > user.Normalization().Time(); });
    attacks.Sort([](const auto& a, const auto& b) { return a->DepartureTime < b->DepartureTime; });
    Items->Set(user, attacks);
    // Counts the filtered list, so it is also true if all of the alliance's attacks have already
    // departed.
    IsEmpty.Set(attacks.Count() == 0);
    CanInitiateCooperativeAttack.Set(CooperativeAttacksHelper::CheckIfUserCanCreateAttack(user));
}

}
