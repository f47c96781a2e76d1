#pragma once

#include "base/DateTime.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// Stores texts that the player has written but not sent yet. They are kept after the game is closed.
class Drafts {
public:
    /// Returns the draft for an input field, or "" if there is none. `place` identifies the field. For example,
    /// "letter.123" is the letter to the player with the id 123.
    static String Get(const String& place);
    static void Keep(const String& place, const String& text);
    /// Returns the draft and deletes it.
    static String Take(const String& place);
};

/// A text that the player writes in order to send it. The text is restored when the player opens the same screen again.
///
///     void LetterContext::OnEnabled() { Text.Open(Format("letter.{0}", _userId)); }
class DraftProperty : public StringProperty {
public:
    DraftProperty() : StringProperty("") {}
    ~DraftProperty();

    void Open(const String& place);
    /// Call this after `text` was sent. Removes it from the draft of `place`, and from all open input fields for this
    /// draft. Text that the player has added since then is kept.
    static void OnSent(const String& place, const String& text);

    /// Call this when the player sends the text, before the server has answered.
    void OnSending();
    /// Call this for each of the player's own messages on the screen. Empties the input field if it still contains the
    /// text of this message. This happens if the server has received the message, but its answer was lost.
    void OnListed(const String& text, DateTime time);

protected:
    bool SetImpl(String value, bool forceNotify) override;

private:
    String _place;
};

}
