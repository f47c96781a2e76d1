"""The refresh that the client asks for again and again: its state, the chat, the map."""

from __future__ import annotations

from ..game import Game
from ..records.envelope import AutoRefreshRequestDto, AutoRefreshResponseDto
from .chat import refresh_chat
from .map import refresh_map
from .registry import COMMANDS, Action


class AutoRefresh(Action):
    request = AutoRefreshRequestDto
    answer = AutoRefreshResponseDto
    changes = False

    def _act(self, game: Game, envelope: AutoRefreshRequestDto) -> AutoRefreshResponseDto:
        answer = AutoRefreshResponseDto(ChatRefresh=refresh_chat(game, envelope.ChatRefresh))
        if envelope.MapRefresh:
            answer.MapRefresh = refresh_map(game, envelope.MapRefresh)
        return answer


COMMANDS["AutoRefresh"] = AutoRefresh(None, None)
