"""The passwords in saved games. Players may give their saved game to others, who mustn't find out the password."""

from __future__ import annotations

from hashlib import scrypt
from secrets import token_hex

from ..records.login import GlobalAuthCredentials


def protected(mail: GlobalAuthCredentials) -> GlobalAuthCredentials:
    """Returns the account as it is saved. The saved password is a salt and a slow hash, separated by a colon. The
    client sends a fast hash without a salt, from which common passwords can be found out. Older versions saved the hash
    that the client had sent."""
    if ":" in (mail.Password or ""):
        return mail
    return GlobalAuthCredentials(Email=mail.Email, Password=with_salt(mail.Password, token_hex(16)))


def is_password_of(saved: GlobalAuthCredentials, given: GlobalAuthCredentials) -> bool:
    """Returns true if the client has sent the password of a saved account."""
    salt, colon, _ = (saved.Password or "").partition(":")
    return saved.Password == (with_salt(given.Password, salt) if colon else given.Password)


def with_salt(password: str | None, salt: str) -> str:
    return f"{salt}:{scrypt((password or '').encode(), salt=salt.encode(), n=2 ** 14, r=8, p=1).hex()}"
