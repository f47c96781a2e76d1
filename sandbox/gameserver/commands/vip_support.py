"""The support chat for players with a VIP level."""

from __future__ import annotations

from ..errors import INVALID_CODE, Refusal
from ..game import Game
from ..mail.support import CODE, INVITATION, record_rating
from ..quests.deeds import COMPLETED
from ..records.player import UserVipSupportData
from ..records.social import VipSupportCodeInput, VipSupportRatingInput
from .registry import action


@action("VipSupport.ConfirmCode", VipSupportCodeInput)
def confirm_code(game: Game, sent: VipSupportCodeInput) -> None:
    """Lets the player join the VIP support. The invitation is a quest with a code, which the player has to enter."""
    invitation = game.data.QuestData.OpenedStates.find(QuestId=INVITATION)
    if invitation is None or sent.Code != CODE:
        raise Refusal(INVALID_CODE, "Invalid code")
    invitation.StateId = COMPLETED
    game.data.VipSupportData = UserVipSupportData(
        JoinedProgram=True, ConfirmedCode=True, HasVipPanelSectorName=True,
        JoinDate=game.now)
    game.refresh_client()


@action("VipSupport.SetRating", VipSupportRatingInput)
def rate_answer(game: Game, sent: VipSupportRatingInput) -> None:
    """Records that the player has rated an answer, or has closed the question."""
    record_rating(game)
