#pragma once

#include "viewmodel/properties/Property.h"

namespace vantrel {

/// Stores texts that the player has written but not sent yet. They are kept after the game is closed.
class Drafts {
public:
    /// Returns the draft for an input field, or "" if there is none. `place` is the key of the field, for example
    /// "letter.123".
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
    /// Removes the sent text from the draft and from all input fields that show this draft. Text that the player has
    /// added in the meantime is kept.
    static void OnSent(const String& place, const String& text);

protected:
    bool SetImpl(String value, bool forceNotify) override;

private:
    String _place;
};

}
