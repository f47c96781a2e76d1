#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A page of the game in a network.
class HelpLinkContext : public SimpleContext {
    VANTREL_OBJECT(HelpLinkContext)
public:
    struct Page;
    StringProperty Name;

    void Set(const Page* page);
    void OnClick();

private:
    const Page* _page = nullptr;
};

/// Where the player finds help and other players.
class HelpContext : public RefreshableContext {
    VANTREL_OBJECT(HelpContext)
public:
    BoolProperty IsForumEnabled, IsSupportEnabled;
    /// "" where there is none in the player's language.
    StringProperty LearningVideoYoutubeId;
    /// The store holds purchases that the game hasn't delivered yet.
    BoolProperty HasUnprocessedPayments;
    /// Those that there are in the player's language.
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

/// The version, and the legal pages.
class AboutContext : public SimpleContext {
    VANTREL_OBJECT(AboutContext)
    StringProperty Version;
    StringProperty VideoUrl;

    BoolProperty HasDeveloperTools;

    void OnDeveloperTools();
    void OnPrivacyPolicy();
    void OnTermsAndConditions();
    void OnShowOpenSourceLicense();
    void OnWatchVideoClick();
    /// Who the player is, and what he plays on.
    void OnCopyForSupport();

protected:
    void OnEnabled() override;
};

}
