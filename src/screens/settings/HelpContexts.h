#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A link to a page about the game on a social network.
class HelpLinkContext : public Context {
    VANTREL_OBJECT(HelpLinkContext)
public:
    struct Page;
    StringProperty Name;

    void Set(const Page* page);
    void OnClick();

private:
    const Page* _page = nullptr;
};

/// The tab with links to the support, the forum and other players.
class HelpContext : public RefreshableContext {
    VANTREL_OBJECT(HelpContext)
public:
    BoolProperty IsForumEnabled, IsSupportEnabled;
    /// The id of a video on YouTube that explains the game. "" if there is no video in the player's language.
    StringProperty LearningVideoYoutubeId;
    /// True if the player has paid for something but may not have received it yet. The tab then shows the button
    /// "Restore purchases".
    BoolProperty HasUnprocessedPayments;
    /// Links to pages about the game on social networks. Lists only pages in the player's language.
    Child<ContextList<HelpLinkContext>> Links;

    void OnHelp();
    void OnAsk();
    void OnForum();
    void OnPaymentsProcessingClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The tab with the version of the game and links to legal information.
class AboutContext : public Context {
    VANTREL_OBJECT(AboutContext)
    StringProperty Version;
    StringProperty VideoUrl;

    BoolProperty HasDeveloperTools;

    void OnDeveloperTools();
    void OnPrivacyPolicy();
    void OnTermsAndConditions();
    void OnShowOpenSourceLicense();
    void OnWatchVideoClick();
    /// Copies information about the player and the device to the clipboard.
    void OnCopyForSupport();

protected:
    void OnEnabled() override;
};

}
