#pragma once

#include "viewmodel/properties/Property.h"

namespace vantrel {

/// What the player has written and not sent yet, also in another session.
class Drafts {
public:
    /// "" where he has begun nothing.
    static String Get(const String& place);
    static void Keep(const String& place, const String& text);
    /// Not for a second time.
    static String Take(const String& place);
};

/// A text to send. It is there again when the player comes back to the place where he wrote it.
///
///     void LetterContext::OnEnabled() { Text.Open(Format("letter.{0}", _userId)); }
class DraftProperty : public StringProperty {
public:
    DraftProperty() : StringProperty("") {}
    ~DraftProperty();

    void Open(const String& place);
    /// Wherever it stands by now. He may have gone on writing, there or elsewhere.
    static void OnSent(const String& place, const String& text);

protected:
    bool SetImpl(String value, bool forceNotify) override;

private:
    String _place;
};

}
