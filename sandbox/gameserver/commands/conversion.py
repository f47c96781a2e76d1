"""The conversion of resources into other resources."""

from __future__ import annotations

from typing import Iterator

from ..configuration import amounts, resources_of
from ..errors import BAD_SCALE_FACTOR, CONVERSION_IN_PROGRESS, CONVERSION_NOT_FOUND, NO_ROOM_FOR_CONVERSION, Refusal
from ..game import Game
from ..records.configuration import ResourcesConversionJobType
from ..records.envelope import ConversionInput, ConversionOutput
from ..records.player import ResourcesConversionJob, UserResourcesConversionData
from ..sector.economy import add_amounts, add_resources, charge_player, sector_rates
from ..timed_events import TimedEvent, event_source
from ..times import HOUR_MS
from .registry import action


@action("StartConversionJob", ConversionInput)
def convert_resources(game: Game, sent: ConversionInput) -> ConversionOutput:
    """Converts resources into others. Some conversions take hours. The others are instant. `ScaleFactor` says how many
    times the player does an instant conversion with this request."""
    kind = game.configuration.data.ResourcesConversionData.ConversionJobTypes.find(Id=sent.TypeId)
    if kind is None:
        raise Refusal(CONVERSION_NOT_FOUND, "Conversion type not found")
    if kind.DurationHours:
        return start_conversion(game, kind)
    if sent.ScaleFactor < 1:
        raise Refusal(BAD_SCALE_FACTOR, "Invalid scale factor for instant job")
    check_room(game, kind, sent.ScaleFactor)
    cost = [amount * sent.ScaleFactor for amount in amounts(kind.InResources)]
    charge_player(game, cost)
    add_resources(game, [amount * sent.ScaleFactor for amount in amounts(kind.OutResources)])
    return ConversionOutput(Price=resources_of(cost))


def start_conversion(game: Game, kind: ResourcesConversionJobType) -> ConversionOutput:
    """Starts a conversion that takes some hours. The player pays now. Only one conversion into the same resource can be
    in progress."""
    if game.data.ResourcesConversionData is None:
        game.data.ResourcesConversionData = UserResourcesConversionData(
            NextJobId=0, CurrentAcceleration=0.0, CurrentJobs=[])
    data, now = game.data.ResourcesConversionData, game.now
    if data.CurrentJobs.find(OutResourceTypeId=kind.OutResourceTypeId):
        raise Refusal(CONVERSION_IN_PROGRESS, "Another job is already in progress")
    check_room(game, kind, times=1)
    charge_player(game, amounts(kind.InResources))
    job = ResourcesConversionJob(
        Id=data.NextJobId, TypeId=kind.Id, ConversionStartTime=now,
        ConversionFinishTime=now + int(kind.DurationHours * HOUR_MS), InResources=kind.InResources,
        OutResources=kind.OutResources, OutResourceTypeId=kind.OutResourceTypeId)
    data.NextJobId += 1
    data.CurrentJobs.append(job)
    return ConversionOutput(Price=kind.InResources, Job=job)


def check_room(game: Game, kind: ResourcesConversionJobType, times: int) -> None:
    """Refuses a conversion if the player's stores can't hold its result. `times` is how often the conversion is done at
    once. If a conversion into the same resource is already in progress, its output needs room, too."""
    result = add_amounts(amounts(game.data.Account.Resources),
                         [amount * times for amount in amounts(kind.OutResources)])
    job_in_progress = game.data.ResourcesConversionData and game.data.ResourcesConversionData.CurrentJobs.find(
        OutResourceTypeId=kind.OutResourceTypeId)
    if job_in_progress:
        result = add_amounts(result, amounts(job_in_progress.OutResources))
    # The paid resources leave the stores, so they make room.
    result = [amount - paid * times for amount, paid in zip(result, amounts(kind.InResources))]
    limits = sector_rates(game, game.now).limit
    # Check all resources, and not only those of the conversion, because the client does so too. The player can already
    # own more of a resource than fits into the stores.
    if any(amount > max(limit, have) for amount, limit, have
           in zip(result, limits, amounts(game.data.Account.Resources))):
        raise Refusal(NO_ROOM_FOR_CONVERSION, "Storage limit will be exceeded after conversion")


@event_source
def resource_conversions(game: Game) -> Iterator[TimedEvent]:
    conversion_data = game.data.ResourcesConversionData
    return ((job.ConversionFinishTime, lambda game, now, job=job: finish_conversion(game, job))
            for job in (conversion_data.CurrentJobs if conversion_data else ()))


def finish_conversion(game: Game, job: ResourcesConversionJob) -> None:
    game.data.ResourcesConversionData.CurrentJobs.remove(job)
    add_resources(game, amounts(job.OutResources))
