#pragma once

#include "screens/chat/ChatRooms.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The room of the chat that the player looks at, in the strip of the main screen as well as in the chat itself.
class MainSceneChatContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneChatContext)
public:
    /// A `ChatTab`, mostly one that he has.
    IntProperty CurrentTab;

    ChatTab Tab() const { return ChatTab{CurrentTab.Value()}; }
    /// The player's choice.
    void Select(ChatTab tab);
    /// One that the player has just set up.
    void SelectNew(ChatTab tab);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// After a change of the rooms that he has.
    ChatTab Choose(const List<ChatTab>& before) const;

    List<ChatTab> _tabs = List<ChatTab>::New();
    void Show(ChatTab tab) { CurrentTab.Set(static_cast<int32_t>(tab)); }
    /// The player has chosen one, or it is known where people talk.
    bool _isChosen = false;
};

}
