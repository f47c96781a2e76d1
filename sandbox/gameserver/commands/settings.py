"""The player's settings that the server saves, and reports of the client that it ignores."""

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
    """Saves which notifications the player wants outside the game (`Settings`) and in the game (`InternalSettings`). If
    one of the two is empty in the request, the saved settings of this kind stay the same."""
    if game.data.EngineNotificationData is None:
        game.data.EngineNotificationData = EngineNotificationData()
    notification_data = game.data.EngineNotificationData
    if len(sent.Settings):
        notification_data.NotificationSettings = sent.Settings
    if len(sent.InternalSettings):
        notification_data.InternalNotificationSettings = sent.InternalSettings
    game.save_deed()


@query("SetUserLocale", str)
def set_locale(game: Game, locale: str) -> None:
    game.data.UserGameSettings.LocaleName = game.user.SocialData.Locale = locale
    game.save_soon()


@action("SetUserInviter", InviterInput)
def set_inviter(game: Game, sent: InviterInput) -> None:
    game.data.CommonData.InviterSocialId = sent.InviterSocialId
    game.data.CommonData.SocialInvitationNetworkId = sent.SocialInvitationNetworkId


def ignore_report(game: Game, sent: object = None) -> None:
    """Does nothing, because these reports don't change the game."""


for _method in ("EngineNotificationManager.LogNotificationClientActions", "SetUserFullSocialData",
                "TrackApplicationRate", "TrackUserSignIn"):
    query(_method, dict)(ignore_report)
query("TrackGuideButtonClick", int)(ignore_report)
query("SetRemoteConfig", str)(ignore_report)
query("SetUserFacebookBusinessIds", str)(ignore_report)
query("SetFriendUserIds", list)(ignore_report)
query("MarkUserSkippedTutorial")(ignore_report)
