#pragma once

#include <algorithm>
#include <utility>

#include "engine/input/Input.h"
#include "engine/input/TouchKeyboard.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Text.h"

namespace vantrel {

/// The characters that a field accepts. `Standard` and `Password` accept any text. `Password` and `Pin` show stars
/// instead of the characters.
VANTREL_ENUM(InputContent, int32_t, Standard = 0, Integer = 1, Decimal = 2, Alphanumeric = 3, Name = 4, Email = 5,
    Password = 6, Pin = 7)
/// Whether a field has one line or several, and the effect of the enter key. With `MultiNewLine`, the key inserts a
/// line break. With the other values, it ends the editing.
VANTREL_ENUM(InputLines, int32_t, Single = 0, MultiSubmit = 1, MultiNewLine = 2)

class InputCaret;

/// A text that the player can edit. Positions are counted in UTF-16 units.
class InputField
    : public Implements<Selectable, IHandlesPointerClick, IHandlesBeginDrag, IHandlesDrag, IHandlesSubmit> {
    VANTREL_OBJECT(InputField)
public:
    /// Checks a character that the player wants to insert into `text` at `place`. Returns this character, another one
    /// to insert instead, or 0 to reject it.
    using Validator = Func<char16_t(const String& text, int32_t place, char16_t added)>;

    /// Shows the text of the field, or the part of it that fits.
    Link<vantrel::Text> TextComponent;
    /// Visible while the text is empty.
    Link<Graphic> Placeholder;
    InputContent Content = InputContent::Standard;
    InputLines Lines = InputLines::Single;
    /// The field that is edited next when the player presses enter or tab.
    Link<InputField> Next;
    /// The button that is clicked when the player presses enter.
    Link<SceneNode> Submit;
    Color CaretColor = Color::Black();
    Color SelectionColor{0.66f, 0.81f, 1, 0.75f};
    NodeEvent<String> OnValueChanged{"InputField.OnValueChanged"};
    /// Raised with the final text when the editing ends.
    NodeEvent<String> OnEndEdit{"InputField.OnEndEdit"};

    const String& Text() const noexcept { return _text; }
    /// Replaces the text and raises `OnValueChanged`. The new text can be longer than `CharacterLimit`, but then the
    /// player can't make it even longer. The player can't undo earlier changes anymore.
    void SetText(const String& text);
    /// The largest number of UTF-16 units that the player can enter. 0 means no limit.
    int32_t CharacterLimit() const noexcept { return _characterLimit; }
    void SetCharacterLimit(int32_t limit) { _characterLimit = std::max(limit, 0); }
    bool IsPassword() const noexcept { return Content == InputContent::Password || Content == InputContent::Pin; }
    bool IsNumber() const noexcept { return Content == InputContent::Integer || Content == InputContent::Decimal; }

    void AddValidator(const Validator& validator) { _validators.push_back(validator); }
    void RemoveValidator(const Validator& validator) { std::erase(_validators, validator); }

    bool IsFocused() const noexcept { return _isFocused; }
    void Refresh() override;
    /// Starts the editing. Selecting the field does this too.
    void Activate();
    void Deactivate();
    /// The caret is the position of the cursor. The anchor is the position at which the player began to select text, so
    /// the selected text is between both. If nothing is selected, they are equal.
    int32_t Caret() const noexcept { return _caret; }
    int32_t Anchor() const noexcept { return _anchor; }
    void SelectRange(int32_t anchor, int32_t caret);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    /// Selects text. If the player wasn't editing this field, a finger that moves up or down scrolls the page instead.
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnSubmit() override;

protected:
    /// The on-screen keyboard. Null if there is none.
    Ref<ITouchKeyboard> Keyboard;

    void WhenDisabled() override;
    void EachFrame() override;

private:
    friend class InputCaret;

    /// How the player changes the text. `Typing` inserts a single letter. `Deleting` removes a letter or a word.
    /// `Other` is for pasted text and for changes of selected text.
    enum class EditKind { Typing, Deleting, Other };
    struct Snapshot {
        String text;
        int32_t caret;
    };

    /// Returns the start and the end of the selected text in bytes.
    std::pair<size_t, size_t> SelectedBytes() const;
    void Insert(const String& added);
    /// Inserts the allowed characters of `added` into `text` and returns the position after them. If the field allows
    /// no line breaks, only the first line of a pasted text is inserted.
    int32_t InsertInto(String& text, int32_t place, const String& added, bool isPasted) const;
    /// Returns the character in UTF-8 if the player can insert it, or an empty string if it isn't allowed.
    std::string Accepted(const String& text, int32_t place, char32_t character) const;
    /// Deletes the selected text. If nothing is selected, deletes the text between the cursor and `end`.
    void Erase(int32_t end);
    void Change(const String& text);
    /// Like `Change`, but also moves the cursor and lets the player undo the change.
    void Edit(const String& text, int32_t caret, EditKind kind);
    /// Undoes or redoes a change. Restores the last text in `from`, and adds the current text to `to`. Does nothing if
    /// `from` is empty.
    void Restore(std::vector<Snapshot>& from, std::vector<Snapshot>& to);
    char16_t Validate(const String& text, int32_t place, char16_t added) const;
    void ReadTouchKeyboard();
    void HandleKeys();
    void HandleArrowKeys();
    int32_t Length() const noexcept;
    int32_t PositionAt(const PointerEvent& event) const;
    /// Arranges the whole text, including the parts for which the field has no room.
    TextLayout LayoutWithoutLimit(const String& text) const;
    /// Returns the position to which this key moves the cursor: an arrow key, `Home` or `End`.
    int32_t PositionAfter(InputKey key) const;
    /// Returns the position to which the left key (`direction` is -1) or the right key (1) moves the cursor together
    /// with Ctrl.
    int32_t PositionAfterWord(int32_t from, int32_t direction) const;
    void SelectWord(int32_t place);
    /// Updates the shown part of the text, the placeholder and the cursor.
    void Show();
    String VisiblePartOfLine(const String& text);
    String VisibleLines(const String& text);

    String _text = "";
    int32_t _characterLimit = 0;
    std::vector<Validator> _validators;
    String _textBefore;  // the text before the editing
    bool _isFocused = false;
    bool _wasFocused = false;  // when the player pressed the field
    int32_t _activationFrame = -1;  // the number of the frame
    int32_t _caret = 0;
    int32_t _anchor = 0;
    int32_t _firstShown = 0;
    std::vector<Snapshot> _undoSteps, _redoSteps;  // what Ctrl+Z and Ctrl+Y restore; the next step is at the end
    EditKind _lastEdit = EditKind::Other;
    int32_t _editEnd = -1;  // where the last change has left the cursor; -1 if the next change needs its own undo step
    Link<InputCaret> _caretGraphic;
};

/// Draws the cursor or the selection of an input field. The field creates it.
class InputCaret final : public Graphic {
    VANTREL_OBJECT(InputCaret)
private:
    friend class InputField;

    void FillMesh(UiMesh& mesh) override;

    Link<InputField> _field;
};

}
