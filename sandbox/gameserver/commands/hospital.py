"""Lost troops, which the player can heal or buy back."""

from __future__ import annotations

from ..army.armies import (
    HEALABLE_LOSSES, MASSACRE_LOSSES, PAID_LOSSES, Counts, add_to, counts_of, is_massacre, total_counts, troops_of)
from ..army.lost_troops import (
    INSURED_LOSSES, check_losses, heal_next, healing_cost, healing_time, loss_records, resurrection_cost, take_losses,
    troops_lost)
from ..configuration import resources_of
from ..errors import HEALING_QUEUE_IS_FULL, NOT_ENOUGH_RESOURCES, OBJECT_NOT_FOUND, UNKNOWN, Refusal
from ..fields import Flag, Int, List, Long, Part, Record
from ..game import Game
from ..market.prices import in_gold
from ..market.subscriptions import current_subscription
from ..records.answers import EndHealingOutput, PriceOutput, RemoveHealingOutput, StartHealingOutput
from ..records.heroes import StartHealingInput
from ..records.player import ResurrectionKit, TroopsHealing
from ..sector.bonuses import technology_levels
from ..sector.economy import charge_player
from ..times import DAY_MS, HOUR_MS
from .registry import action

LONGER_QUEUE = 1216  # the technology that allows a longer healing queue
NO_LOCATION = -1  # in place of the location where troops fell


class ResurrectionInput(Record):
    always = ("UseDiscount", "LossesType")
    needed = ("Troops",)

    Troops = Part("t", "Troops")
    UseDiscount = Flag("d")
    LossesType = Int("l")
    UseInsurance = Flag("i")


class HealingInput(Record):
    always = ("Id",)

    Id = Long("i")


class TroopsTypesInput(Record):
    TroopsTypes = List("g", Int(""))


def charge_insurance(game: Game, cost: float) -> None:
    subscription = current_subscription(game)
    is_insured = subscription is not None and subscription.IsActive
    if not is_insured or cost > subscription.InsuranceLimit - subscription.InsuranceUsed:
        raise Refusal(NOT_ENOUGH_RESOURCES, "The insurance doesn't pay for that many")
    subscription.InsuranceUsed += cost


def has_price(game: Game, losses: int) -> bool:
    """Returns true if lost troops of this type aren't free. MASSACRE_LOSSES cost something until the tournament in
    which they fell is over. HEALABLE_LOSSES are free, because the client requests them here only if the feature for
    paid healing is off."""
    if losses == MASSACRE_LOSSES:
        return is_massacre(game)
    return losses in (PAID_LOSSES, INSURED_LOSSES)


@action("BuyResurrectionType", ResurrectionInput)
def resurrect(game: Game, sent: ResurrectionInput) -> PriceOutput:
    """Brings lost troops back to the army. has_price() says which types of losses cost gold. With `UseInsurance`, the
    insurance of the player's subscription pays the gold."""
    losses = INSURED_LOSSES if sent.UseInsurance else sent.LossesType
    if losses not in (PAID_LOSSES, HEALABLE_LOSSES, MASSACRE_LOSSES, INSURED_LOSSES):
        raise Refusal(UNKNOWN, "These losses aren't for sale")
    troops = counts_of(sent.Troops)
    check_losses(game, troops, losses)
    answer = PriceOutput()
    if has_price(game, losses):
        cost = resurrection_cost(game, troops, losses)
        if losses == INSURED_LOSSES:
            charge_insurance(game, cost)
        else:
            charge_player(game, in_gold(cost))
        answer.Price = resources_of(in_gold(cost))
    take_losses(game, troops, losses)
    add_to(game.data.TroopsData.Troops, troops)
    return answer


@action("StartHealing", StartHealingInput)
def start_healing(game: Game, sent: StartHealingInput) -> StartHealingOutput:
    """Adds wounded troops to the healing queue, or heals them at once for gold. Only the first entry of the queue is
    healed at a time. If its healing starts now, the answer contains this entry."""
    troops, army = counts_of(sent.Troops), game.data.TroopsData
    check_losses(game, troops, HEALABLE_LOSSES)
    if not sent.Instant:
        check_queue(game, troops)
    charge_player(game, healing_cost(game, troops, sent.Instant))
    take_losses(game, troops, HEALABLE_LOSSES)
    if sent.Instant:
        add_to(army.Troops, troops)
        return StartHealingOutput()
    army.HealingTroops.append(TroopsHealing(Id=army.NextHealingTroopsId, Troops=sent.Troops))
    army.NextHealingTroopsId += 1
    return StartHealingOutput(StartedHealing=heal_next(game))


def check_queue(game: Game, troops: Counts) -> None:
    """Refuses to heal these troops if the healing queue would have too many entries, or if it would take too long. A
    technology allows a longer queue."""
    queue, now = game.data.TroopsData.HealingTroops, game.now
    if len(queue) >= float(game.setting("hospital_MaxHealingQueueSize:") or 0):
        raise Refusal(HEALING_QUEUE_IS_FULL, "Healing queue limit reached (count)")

    def remaining_time(entry: TroopsHealing) -> int:
        if entry.ConstructionInfo:  # The troops of this entry are being healed.
            return max(entry.ConstructionInfo.ConstructionFinishTime - now, 0)
        return healing_time(game, counts_of(entry.Troops))

    total_time = healing_time(game, troops) + sum(map(remaining_time, queue))
    usual_hours = game.configuration.data.HospitalData.HospitalHealingQueueHours
    most_hours = next((level.HospitalHealingQueueHours for technology, level in technology_levels(game)
                       if technology.TypeId == LONGER_QUEUE), usual_hours)
    if total_time > most_hours * HOUR_MS:
        raise Refusal(HEALING_QUEUE_IS_FULL, "Healing queue limit reached (time)")


@action("EndHealing", HealingInput)
def end_healing(game: Game, sent: HealingInput) -> EndHealingOutput:
    """Returns healed troops to the army when the player takes them. Then starts to heal the next entry of the queue,
    and returns this entry."""
    army = game.data.TroopsData
    healed = army.HealingTroops.find(Id=sent.Id)
    work = healed and healed.ConstructionInfo
    if not work or work.ConstructionFinishTime > game.now:
        raise Refusal(OBJECT_NOT_FOUND, "Troops not healed yet")
    army.HealingTroops.remove(healed)
    add_to(army.Troops, counts_of(healed.Troops))
    return EndHealingOutput(NextStarted=heal_next(game))


@action("RemoveHealing", TroopsTypesInput)
def give_up_healing(game: Game, sent: TroopsTypesInput) -> RemoveHealingOutput:
    """Gives up the healing of wounded troops of these types. They become PAID_LOSSES, which the player can buy back for
    some days."""
    wounded, now = troops_lost(game, HEALABLE_LOSSES), game.now
    troops = {kind: wounded[kind] for kind in sent.TroopsTypes if kind in wounded}
    take_losses(game, troops, HEALABLE_LOSSES)
    kits = game.data.HospitalData.ResurrectionKits
    # The client has only one record for all troops that the player gives up in the same second. So if there already is
    # such a record, the new one replaces it and also contains its troops. Records of fights against players (`IsPvP`)
    # aren't replaced, because an insurance may still pay for their troops.
    former = next((kit for kit in loss_records(game, PAID_LOSSES) if kit.LossesDate == now and not kit.IsPvP), None)
    if former is not None:
        kits.remove(former)
    days = game.configuration.data.HospitalData.TroopsResurrectionDaysLimit
    kit = ResurrectionKit(
        LossesLocation=NO_LOCATION, LossesDate=now, ExpirationDate=now + int(days * DAY_MS), LossesType=PAID_LOSSES,
        IsPvP=False,
        Losses=troops_of(total_counts(troops, counts_of(former.Losses) if former else {})))
    kits.append(kit)
    return RemoveHealingOutput(RemovedTroops=troops_of(troops), PaidKit=kit)
