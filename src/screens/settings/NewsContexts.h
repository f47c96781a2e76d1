/*
 * Declares the contexts for the list of news and for the screen with a single message. They
 * connect through `NewsState`: a row opens the screen with its message, and the screen replaces
 * its own state to move to a neighbor. The views get plain properties, which `Set` and `Refresh`
 * fill.
 */
#pragma once

#include "base/Enum.h"
#include "screens/forms/MailStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class ClientAction;

/// A row for a message to all players.
class NewsItemContext : public Context {
    VANTREL_OBJECT(NewsItemContext)
public:
    StringProperty Title, Description, ImageUrl;
    BoolProperty IsNew;

    void Set(const UserReadGuard& user, const Ref<GlobalMessage>& message);
    void OnClick();

private:
    // The message from the last call of `Set`, kept for `OnClick`.
    Ref<GlobalMessage> _message;
};

class NewsTabContext : public RefreshableContext {
    VANTREL_OBJECT(NewsTabContext)
public:
    IntProperty UnreadNewsCount;
    Child<ContextList<NewsItemContext>> NewsList;

    void ReadAllState();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen with one message in full length.
class NewsContext : public FormContext<NewsState> {
    VANTREL_OBJECT(NewsContext)
public:
    VANTREL_NESTED_ENUM(ButtonGotoColors, int32_t, Red = 0, Green = 1, Blue = 2, Purple = 3)

    StringProperty NewsTitle, Text, ImageUrl;
    BoolProperty ShowPrevious, ShowNext, ShowDiscuss;
    // A button that leads to the subject of the message.
    BoolProperty ShowGoto;
    StringProperty ButtonText;
    IntProperty ButtonGotoColor{static_cast<int32_t>(ButtonGotoColors::Blue)};

    void OnGoto();
    void OnDiscuss();
    void OnNext() { Turn(1); }
    void OnPrevious() { Turn(-1); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    // What `Refresh` copies into `ShowGoto`, `ButtonText` and `ButtonGotoColor`. The defaults
    // describe a hidden button.
    struct GotoButton {
        bool IsShown = false;
        String Text = "";
        ButtonGotoColors Color = ButtonGotoColors::Blue;
    };
    static GotoButton GetGotoButton(const UserReadGuard& user, const Ref<ClientAction>& action);
    void Turn(int32_t by);

    // Filled once by `Initialize`, so messages that arrive later aren't in it.
    List<Ref<GlobalMessage>> _news;
};

}
