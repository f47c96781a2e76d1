"""Refusals that the client understands: a code of the shared vocabulary and a text."""

from __future__ import annotations


class Refusal(Exception):
    """Travels as a fault record. Whoever raises it has changed nothing yet."""

    def __init__(self, code: int, message: str) -> None:
        super().__init__(message)
        self.code = code
        self.message = message


# Codes of the account, the session and the transport.
UNKNOWN = 0
NO_RESPONSE_IN_CACHE = -50
ANOTHER_SESSION_IS_ACTIVE = -100
WRONG_SECURITY_KEY = -200
USER_NOT_FOUND = -201
GLOBAL_USER_VALIDATION_FAILED = -202
INVALID_CLUSTER_ID = -211

# Codes of the game's rules.
OBJECT_NOT_FOUND = 1
OBJECTS_DATA_MISMATCH = 3
NOT_ENOUGH_RESOURCES = 5
WRONG_TROOPS_COUNT = 6
OBJECT_TYPE_NOT_FOUND = 8
OBJECT_CANNOT_BE_BOUGHT = 101
WORKERS_LIMIT_REACHED = 152
BOOST_NOT_FOUND = 702
NOT_CONSTRUCTING = 703
BOOST_IS_ACTIVE = 704
BOOST_FOR_TROOPS_ONLY = 708
INVALID_SECTOR_NAME = 404
INVALID_AVATAR = 417
NO_ITEM_TO_RENAME = 418
EXTENSION_NOT_FOUND = 601
SLOT_IS_BOUGHT = 604
ITEM_TYPE_NOT_FOUND = 2119
ITEM_NOT_HELD = 2121
CANNOT_USE_ITEM = 2122
ITEM_WORKERS_LIMIT = 2123
PURCHASE_LIMIT_REACHED = 2124
BOOST_LIMIT_REACHED = 2127
ITEM_RESEARCHERS_LIMIT = 2134
NOT_ALLIANCE_MEMBER = 3006
LOW_MEMBER_RANK = 3008
INVITATION_NOT_FOUND = 3018
BAD_GIFT_CODE = 10200
