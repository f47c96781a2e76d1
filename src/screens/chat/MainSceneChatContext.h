#pragma once

#include "screens/chat/ChatRooms.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Stores which chat room is selected. The main screen and the chat's screen use the same selection.
class MainSceneChatContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneChatContext)
public:
    /// The selected room, as a `ChatTab`.
    IntProperty CurrentTab;

    ChatTab Tab() const { return ChatTab{CurrentTab.Value()}; }
    /// Selects the room that the player has chosen or created. Does nothing if the player can't read it any more.
    void Select(ChatTab tab);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Returns the room to select after the available rooms have changed.
    ChatTab Choose(const List<ChatTab>& before) const;

    List<ChatTab> _tabs = List<ChatTab>::New();
    void Show(ChatTab tab) { CurrentTab.Set(tab); }
    /// False while the room is selected automatically. This ends when the player selects a room, or when at least one
    /// room has messages.
    bool _isSelectionFixed = false;
};

}
