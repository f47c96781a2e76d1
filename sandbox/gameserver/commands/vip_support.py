"""The chat with those who look after big payers."""

from __future__ import annotations

from ..errors import INVALID_CODE, Refusal
from ..game import Game
from ..mail.support import CODE, INVITATION, be_judged
from ..quests.deeds import COMPLETED
from ..records.player import UserVipSupportData
from ..records.social import VipSupportCodeInput, VipSupportRatingInput
from .registry import action


@action("VipSupport.ConfirmCode", VipSupportCodeInput)
def confirm_code(game: Game, sent: VipSupportCodeInput) -> None:
    invitation = game.data.QuestData.OpenedStates.find(QuestId=INVITATION)
    if invitation is None or sent.Code != CODE:
        raise Refusal(INVALID_CODE, "Invalid code")
    invitation.StateId = COMPLETED
    game.data.VipSupportData = UserVipSupportData(
        JoinedProgram=True, ConfirmedCode=True, HasVipPanelSectorName=True,
        JoinDate=game.data.NormalizationTime)
    game.raise_revision()


@action("VipSupport.SetRating", VipSupportRatingInput)
def rate(game: Game, sent: VipSupportRatingInput) -> None:
    """Also who closes the question has answered it."""
    be_judged(game)
