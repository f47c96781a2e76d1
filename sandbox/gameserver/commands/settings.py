"""The player's choices that the server keeps, and what it is only told."""

from __future__ import annotations

from ..game import Game
from ..records.envelope import InviterInput, NotificationSettingsInput, PreferencesInput
from ..records.player import EngineNotificationData, UserNotificationPreferenceData, UserUIData
from .registry import action, query


@action("UISettingsManager.ChangeUserNotificationPreferencesNew", PreferencesInput)
def change_preferences(game: Game, sent: PreferencesInput) -> None:
    chosen = {entry.Category: entry.Preference for entry in sent.NewPreferences}
    game.data.UiData = UserUIData(
        UserNotificationSettings=UserNotificationPreferenceData(Preferences=chosen))


@query("EngineNotificationManager.SaveSettings", NotificationSettingsInput)
def save_notification_settings(game: Game, sent: NotificationSettingsInput) -> None:
    if game.data.EngineNotificationData is None:
        game.data.EngineNotificationData = EngineNotificationData()
    held = game.data.EngineNotificationData
    if len(sent.Settings):
        held.NotificationSettings = sent.Settings
    if len(sent.InternalSettings):
        held.InternalNotificationSettings = sent.InternalSettings
    game.changed()


@query("SetUserLocale", str)
def set_locale(game: Game, locale: str) -> None:
    game.data.UserGameSettings.LocaleName = game.user.SocialData.Locale = locale
    game.changed()


@action("SetUserInviter", InviterInput)
def set_inviter(game: Game, sent: InviterInput) -> None:
    game.data.CommonData.InviterSocialId = sent.InviterSocialId
    game.data.CommonData.SocialInvitationNetworkId = sent.SocialInvitationNetworkId


def only_told(game: Game, sent: object = None) -> None:
    """The server records these for the operators; nothing in the game comes of them."""


for _method in ("EngineNotificationManager.LogNotificationClientActions", "SetUserFullSocialData",
                "TrackApplicationRate", "TrackUserSignIn"):
    query(_method, dict)(only_told)
query("TrackGuideButtonClick", int)(only_told)
query("SetRemoteConfig", str)(only_told)
query("SetUserFacebookBusinessIds", str)(only_told)
query("SetFriendUserIds", list)(only_told)
query("MarkUserSkippedTutorial")(only_told)
