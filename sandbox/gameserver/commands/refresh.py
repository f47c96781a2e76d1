"""The refresh that the client asks for again and again: its state, the chat, the journal."""

from __future__ import annotations

from ..game import Game
from ..records.envelope import AutoRefreshRequestDto, AutoRefreshResponseDto
from .chat import refresh_chat
from .registry import COMMANDS, Action


class AutoRefresh(Action):
    request = AutoRefreshRequestDto
    answer = AutoRefreshResponseDto
    changes = False

    def _act(self, game: Game, envelope: AutoRefreshRequestDto) -> AutoRefreshResponseDto:
        return AutoRefreshResponseDto(ChatRefresh=refresh_chat(game, envelope.ChatRefresh))


COMMANDS["AutoRefresh"] = AutoRefresh(None, None)
