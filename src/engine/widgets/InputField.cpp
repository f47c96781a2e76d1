#include "engine/widgets/InputField.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "base/text/Utf8.h"
#include "core/TimeCore.h"
#include "engine/application/GameWindow.h"
#include "engine/device/Clipboard.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "engine/input/ScreenPoint.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(InputField, Selectable,
    FIELD(TextComponent),
    FIELD(Placeholder),
    FIELD(Content),
    FIELD(Lines),
    FIELD(Next),
    FIELD(Submit),
    FIELD(CaretColor),
    FIELD(SelectionColor),
    FIELD(OnValueChanged),
    FIELD(OnEndEdit),
    FIELD(_text, "Text"),
    FIELD(_characterLimit, "CharacterLimit"))
VANTREL_TYPE(InputCaret, Graphic)

namespace {

constexpr float CaretWidth = 2;
constexpr float RoundingError = 0.01f;  // in pixels or lines
constexpr size_t MostUndoSteps = 100;  // the largest number of changes that the player can undo

bool IsDigit(char16_t c) noexcept { return c >= '0' && c <= '9'; }
bool IsSpace(char c) noexcept { return c == ' ' || c == '\n'; }
bool IsLatin(char16_t c) noexcept { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool Has(const String& text, char part) noexcept { return text.View().find(part) != std::string_view::npos; }

}

int32_t InputField::Length() const noexcept { return Utf16::Length(_text.ViewOrEmpty()); }

void InputField::SetText(const String& text) {
    // Clear the undo steps even if the text stays the same, because it can belong to something else now, such as
    // another chat.
    _undoSteps.clear();
    _redoSteps.clear();
    _editEnd = -1;
    const auto wanted = text.IsNull() ? String("") : text;
    if (wanted == _text) return;
    // While the on-screen keyboard is open, `ReadTouchKeyboard` takes over its text in each frame. So change the text
    // of the keyboard too. Otherwise the old text would return.
    if (Keyboard) Keyboard->SetText(wanted);
    const Ref held(this);  // a subscriber can destroy the field
    Change(wanted);
    // If the player has just clicked the send button, put the cursor back into the field for the next message.
    if (wanted == "" && Submit && Pointers::Selected() == Submit && Input::HasMouse()) Activate();
}

void InputField::Change(const String& text) {
    _text = text;
    SelectRange(_anchor, _caret);
    const Ref held(this);
    OnValueChanged.Dispatch(_text);
}

void InputField::Edit(const String& text, int32_t caret, EditKind kind) {
    // Letters that are typed one after the other count as one change until the next space. Letters that are deleted one
    // after the other also count as one change.
    if (kind != _lastEdit || _caret != _editEnd) {
        if (_undoSteps.size() == MostUndoSteps) _undoSteps.erase(_undoSteps.begin());
        _undoSteps.push_back({_text, _caret});
    }
    _redoSteps.clear();
    const auto typedByte = static_cast<size_t>(Utf16::ToBytes(text.View(), _caret));
    const bool isTypedSpace = kind == EditKind::Typing && IsSpace(text.View()[typedByte]);
    _lastEdit = kind;
    _editEnd = kind == EditKind::Other || isTypedSpace ? -1 : caret;
    // Move the cursor before `Change`, because `Change` shows the text around the cursor.
    _anchor = _caret = caret;
    Change(text);
}

void InputField::Restore(std::vector<Snapshot>& from, std::vector<Snapshot>& to) {
    if (from.empty()) return;
    to.push_back({_text, _caret});
    const auto restored = from.back();
    from.pop_back();
    _editEnd = -1;
    _anchor = _caret = restored.caret;
    Change(restored.text);
}

void InputField::SelectRange(int32_t anchor, int32_t caret) {
    _anchor = std::clamp(anchor, 0, Length());
    _caret = std::clamp(caret, 0, Length());
    Show();
}

/// Checks whether the player can insert the character `added` into `text`. Returns this character, or another one with
/// which a validator has replaced it. Returns 0 if the character isn't allowed.
char16_t InputField::Validate(const String& text, int32_t place, char16_t added) const {
    // Reject control characters. Fields with several lines accept line breaks and tabs.
    constexpr char16_t DeleteCharacter = 0x7F;
    const bool isAllowedControl = Lines != InputLines::Single && (added == '\n' || added == '\t');
    if ((added < ' ' && !isAllowedControl) || added == DeleteCharacter) return 0;
    const auto isAllowed = [&] {
        const bool isAtStart = place == 0, hasMinus = Has(text, '-');
        switch (Content) {
        case InputContent::Integer:
        case InputContent::Decimal:
            if (isAtStart && hasMinus) return false;  // nothing can stand before the minus
            return IsDigit(added) || (added == '-' && isAtStart) ||
                   (added == '.' && Content == InputContent::Decimal && !Has(text, '.'));
        case InputContent::Pin: return IsDigit(added);
        case InputContent::Alphanumeric: return IsDigit(added) || IsLatin(added);
        case InputContent::Name:
            // An emoji or a rare letter consists of two UTF-16 units from 0xD800 on, and `added` is only one of them. A
            // single unit doesn't show whether the character is a letter, so accept all such units.
            return added == ' ' || added == '\'' || added == '-' || added >= 0xD800 || Utf8::IsLetter(added);
        case InputContent::Email:
            return IsDigit(added) || IsLatin(added) || (added == '@' && !Has(text, '@')) ||
                   (added < 0x80 && std::string_view("!#$%&'*+-/=?^_`{|}~.").find(static_cast<char>(added)) !=
                                        std::string_view::npos);
        default: return true;
        }
    };
    if (!isAllowed()) return 0;
    for (const auto& validator : _validators) {
        added = validator(text, place, added);
        if (added == 0) break;
    }
    return added;
}

/// Joins the lines of `text` for a field that has only one line. Puts a space between the lines and leaves out empty
/// ones.
static String OnOneLine(const String& text) {
    std::string line;
    bool followsBreak = false;
    for (const char c : text.ViewOrEmpty()) {
        const bool isBreak = c == '\n' || c == '\r';
        if (!isBreak && followsBreak && !line.empty()) line += ' ';
        if (!isBreak) line += c;
        followsBreak = isBreak;
    }
    return line;
}

/// `Validate` takes only single UTF-16 units, and some characters consist of two. It can also replace a character.
std::string InputField::Accepted(const String& text, int32_t place, char32_t character) const {
    std::string accepted;
    if (character < 0x10000) {
        const char16_t unit = Validate(text, place, static_cast<char16_t>(character));
        if (unit != 0) Utf8::Add(accepted, unit);
        return accepted;
    }
    // In UTF-16, a character from 0x10000 on consists of a high and a low unit. Check both units, and build the
    // character again from the results. The high unit is 0xD800 + ((character - 0x10000) >> 10), and `HighUnitOffset`
    // contains both constants.
    constexpr char32_t HighUnitOffset = 0xD800 - (0x10000 >> 10);
    const char16_t high = Validate(text, place, static_cast<char16_t>(HighUnitOffset + (character >> 10)));
    const char16_t low = Validate(text, place + 1, static_cast<char16_t>(0xDC00 | (character & 0x3FF)));
    if (high != 0 && low != 0) Utf8::Add(accepted, 0x10000 + ((high & 0x3FFu) << 10 | (low & 0x3FFu)));
    return accepted;
}

int32_t InputField::InsertInto(String& text, int32_t place, const String& added, bool isPasted) const {
    // `SetText` accepts texts that are longer than `_characterLimit`. The player can edit such a text, but can't make
    // it longer than it is now.
    const int32_t limit = _characterLimit > 0 ? std::max(_characterLimit, Length()) : INT32_MAX;
    const auto textToInsert = Lines == InputLines::Single ? OnOneLine(added) : added;
    for (const char32_t character : Utf8::Characters(textToInsert.ViewOrEmpty())) {
        // Positions and the limit are counted in UTF-16 units.
        const int32_t count = character < 0x10000 ? 1 : 2;
        if (Utf16::Length(text.View()) + count > limit) break;
        const auto accepted = Accepted(text, place, character);
        // Some fields reject line breaks, for example those for numbers. Insert only the first line of a pasted text
        // there. Otherwise the numbers from two lines would become one number.
        if (accepted.empty() && isPasted && character == '\n') break;
        if (accepted.empty()) continue;
        const auto byteIndex = static_cast<size_t>(Utf16::ToBytes(text.View(), place));
        text = String::Concat({text.View().substr(0, byteIndex), accepted, text.View().substr(byteIndex)});
        place += count;
    }
    return place;
}

std::pair<size_t, size_t> InputField::SelectedBytes() const {
    const auto text = _text.View();
    return {static_cast<size_t>(Utf16::ToBytes(text, std::min(_anchor, _caret))),
            static_cast<size_t>(Utf16::ToBytes(text, std::max(_anchor, _caret)))};
}

/// Replaces the selected text, or inserts text at the cursor.
void InputField::Insert(const String& added) {
    const int32_t from = std::min(_anchor, _caret);
    const auto [firstByte, endByte] = SelectedBytes();
    const auto before = _text.View();
    auto text = String::Concat({before.substr(0, firstByte), before.substr(endByte)});
    // The text can come from the clipboard. For a single typed character, `isPasted` makes no difference.
    const int32_t place = InsertInto(text, from, added, /*isPasted=*/true);
    if (place == from) return;  // no character is allowed, so keep the selected text
    Edit(text, place, _anchor == _caret && place == from + 1 ? EditKind::Typing : EditKind::Other);
}

void InputField::Erase(int32_t end) {
    const auto kind = _anchor == _caret ? EditKind::Deleting : EditKind::Other;
    if (_anchor == _caret) _anchor = end;
    if (_anchor == _caret) return;  // the cursor is at the start or at the end of the text
    const auto [firstByte, endByte] = SelectedBytes();
    const auto text = _text.View();
    Edit(String::Concat({text.substr(0, firstByte), text.substr(endByte)}), std::min(_anchor, _caret), kind);
}

/// Puts the cursor into the text and opens the on-screen keyboard if the device has one.
void InputField::Activate() {
    if (_isFocused || !IsActive() || !CanBeUsed()) return;
    _isFocused = true;
    // `EachFrame` ignores the keys of this frame. Otherwise the key that has activated the field would also be typed.
    _activationFrame = EngineFrame::Current().Number;
    _textBefore = _text;
    _caret = Length();
    // If the field is for numbers, select its whole content, because players usually replace it. In other fields, put
    // the cursor at the end.
    _anchor = IsNumber() ? 0 : _caret;
    if (Pointers::Selected() != Node()) Select();
    Keyboard = TouchKeyboard::Open({.text = _text,
                                    .multiline = Lines != InputLines::Single,
                                    .secure = IsPassword(),
                                    .autocorrection = !IsPassword()});
    Show();
}

/// Ends the editing, closes the on-screen keyboard and raises `OnEndEdit`.
void InputField::Deactivate() {
    if (!_isFocused) return;
    _isFocused = false;
    if (const auto keyboard = std::exchange(Keyboard, nullptr)) keyboard->Close();
    _anchor = _caret = _firstShown = 0;
    Show();
    // A subscriber can destroy the field, so keep it in memory until the end of the function.
    const Ref held(this);
    OnEndEdit.Dispatch(_text);
}

void InputField::EachFrame() {
    if (!_isFocused) return;
    if (Keyboard)
        ReadTouchKeyboard();
    else if (_activationFrame != EngineFrame::Current().Number)
        HandleKeys();
}

/// Takes the text from the on-screen keyboard. If the player has canceled it, restores the text from before the
/// editing.
void InputField::ReadTouchKeyboard() {
    const auto keyboard = Keyboard;
    if (keyboard->WasCancelled()) {
        SetText(_textBefore);
        return Deactivate();
    }
    if (const auto typed = keyboard->Text(); typed != _text) {
        // The keyboard doesn't report single characters, only the whole text. So build the text again from the
        // characters that are allowed.
        String accepted = "";
        // `typed` is the whole text of the field. If it were treated as pasted, `InsertInto` would drop everything
        // after a line break that isn't allowed.
        _anchor = _caret = InsertInto(accepted, /*place=*/0, typed, /*isPasted=*/false);
        // Remove rejected characters from the keyboard too.
        if (accepted != typed) keyboard->SetText(accepted);
        if (accepted != _text) Change(accepted);
    }
    if (keyboard->IsDone()) Deactivate();
}

/// Handles the keys of a real keyboard: typing, moving the cursor, copying and pasting.
void InputField::HandleKeys() {
    if (const auto typed = Input::Typed(); !String::IsNullOrEmpty(typed)) Insert(typed);
    if (!_isFocused) return;  // a subscriber has ended the editing
    HandleArrowKeys();
    if (Input::WentDown(InputKey::Backspace)) Erase(PositionAfter(InputKey::Left));
    if (Input::WentDown(InputKey::Delete)) Erase(PositionAfter(InputKey::Right));
    if (Input::WentDown(InputKey::SelectAll)) SelectRange(0, Length());
    const bool isCut = Input::WentDown(InputKey::Cut);
    if ((isCut || Input::WentDown(InputKey::Copy)) && _anchor != _caret && !IsPassword()) {
        const auto [firstByte, endByte] = SelectedBytes();
        Clipboard::SetText(_text.View().substr(firstByte, endByte - firstByte));
        if (isCut) Erase(_caret);
    }
    if (Input::WentDown(InputKey::Paste)) Insert(Clipboard::Text());
    if (Input::WentDown(InputKey::Undo)) Restore(_undoSteps, _redoSteps);
    if (Input::WentDown(InputKey::Redo)) Restore(_redoSteps, _undoSteps);
    // Each change of the text calls subscribers, which can end the editing.
    if (!_isFocused) return;
    if (Input::WentDown(InputKey::Tab) && Next) {
        Deactivate();
        // Check `Next` again, because a subscriber of `OnEndEdit` can destroy it.
        if (Next) Next->Activate();
        return;
    }
    if (!Input::WentDown(InputKey::Enter)) return;
    if (Lines == InputLines::MultiNewLine) return Insert("\n");
    if (Submit) {
        PointerEvent click;
        Pointers::Send(Submit, &IHandlesPointerClick::OnPointerClick, click);
        return;
    }
    Deactivate();
    if (Next) Next->Activate();
}

/// Handles the arrow keys, Home and End. With Shift, they select text.
void InputField::HandleArrowKeys() {
    for (const auto key :
         {InputKey::Left, InputKey::Right, InputKey::Up, InputKey::Down, InputKey::Home, InputKey::End}) {
        if (!Input::WentDown(key)) continue;
        const bool isShiftDown = Input::WentDown(InputKey::Shift);
        int32_t to = PositionAfter(key);
        // If text is selected, Left and Right only move to its start or its end.
        if (_anchor != _caret && !isShiftDown && key == InputKey::Left) to = std::min(_anchor, _caret);
        if (_anchor != _caret && !isShiftDown && key == InputKey::Right) to = std::max(_anchor, _caret);
        SelectRange(isShiftDown ? _anchor : to, to);
    }
}

/// Returns the last line that begins at or before this position.
static int32_t LineOf(const TextLayout& layout, int32_t place) {
    const auto& lines = layout.Lines();
    auto line = static_cast<int32_t>(lines.size()) - 1;
    while (line > 0 && lines[line].first > place) --line;
    return std::max(line, 0);
}

/// Returns the position in the line that is nearest to `x`.
static int32_t PositionInLine(const TextLayout& layout, int32_t line, float x) {
    const auto& lines = layout.Lines();
    const auto& characters = layout.Characters();
    const bool isLast = line + 1 >= static_cast<int32_t>(lines.size());
    // The position after the last character of a line is also the start of the next line, and the cursor would appear
    // there. So stop before the last character, which is usually a space or a line break.
    const auto lastPosition = isLast ? static_cast<int32_t>(characters.size()) : lines[line + 1].first - 1;
    // An accent or the second unit of an emoji has no width. The cursor can't stand before it.
    int32_t position = lines[line].first;
    while (position < lastPosition && (characters[position].width == 0 ||
                                       x > characters[position].cursor.x + characters[position].width / 2))
        ++position;
    return position;
}

/// In a field with a single line, this line can be wider than the field.
TextLayout InputField::LayoutWithoutLimit(const String& text) const {
    auto settings = TextComponent->SettingsFor(TextComponent->Rectangle().Size());
    settings.Wraps = Lines != InputLines::Single;
    settings.OverflowsDown = true;
    settings.FitsSize = false;
    TextLayout layout;
    layout.Set(text, settings);
    return layout;
}

/// In the first line, the up key moves to the start of the text. In the last line, the down key moves to the end.
int32_t InputField::PositionAfter(InputKey key) const {
    const bool isBackwards = key == InputKey::Left || key == InputKey::Up || key == InputKey::Home;
    const int32_t direction = isBackwards ? -1 : 1, textEnd = isBackwards ? 0 : Length();
    const bool isCtrlDown = Input::WentDown(InputKey::Ctrl);
    if (key == InputKey::Left || key == InputKey::Right)
        return isCtrlDown ? PositionAfterWord(_caret, direction)
                          : Utf16::MoveCursor(_text.View(), _caret, direction, Utf16::Step::Character);
    const bool staysInLine = key == InputKey::Home || key == InputKey::End;
    if (Lines == InputLines::Single || !TextComponent || (staysInLine && isCtrlDown)) return textEnd;
    const auto layout = LayoutWithoutLimit(_text);
    const auto& characters = layout.Characters();
    const int32_t line = LineOf(layout, _caret);
    if (staysInLine) return PositionInLine(layout, line, isBackwards ? -INFINITY : INFINITY);
    const int32_t nextLine = line + direction;
    if (nextLine < 0 || nextLine >= static_cast<int32_t>(layout.Lines().size())) return textEnd;
    const bool isAtEnd = _caret >= static_cast<int32_t>(characters.size());
    return PositionInLine(layout, nextLine, isAtEnd ? layout.End().x : characters[_caret].cursor.x);
}

/// A password counts as a single word, so that nobody sees where its words end.
int32_t InputField::PositionAfterWord(int32_t from, int32_t direction) const {
    if (IsPassword()) return direction < 0 ? 0 : Length();
    return Utf16::MoveCursor(_text.View(), from, direction, Utf16::Step::Word);
}

/// Selects the word that is nearest to this position.
void InputField::SelectWord(int32_t place) {
    int32_t end = PositionAfterWord(place, 1), start = PositionAfterWord(end, -1);
    // If the position is between two words, select the word before it.
    if (start > place) {
        start = PositionAfterWord(place, -1);
        end = PositionAfterWord(start, 1);
    }
    SelectRange(start, end);
}

/// Returns the position in the text that is nearest to the finger.
int32_t InputField::PositionAt(const PointerEvent& event) const {
    if (!TextComponent) return _caret;
    const auto point = LocalPoint(TextComponent->Rectangle(), event.position, event.camera.Get());
    if (!point) return _caret;
    auto& layout = TextComponent->Layout();
    const auto pixel = *point * TextComponent->PixelsPerUnit();
    const auto& lines = layout.Lines();
    const auto& characters = layout.Characters();
    if (lines.empty()) return _firstShown;
    // If the finger is above or below the visible lines, return a position in the next hidden line on that side. When
    // the cursor moves there, `VisibleLines` scrolls to it.
    if (Lines != InputLines::Single) {
        if (pixel.y > lines.front().top) return std::max(_firstShown - 1, 0);
        if (pixel.y < lines.back().top - lines.back().height)
            return std::min(_firstShown + static_cast<int32_t>(characters.size()) + 1, Length());
    }
    size_t line = 0;
    while (line + 1 < lines.size() && pixel.y < lines[line].top - lines[line].height) ++line;
    const int32_t place = _firstShown + PositionInLine(layout, static_cast<int32_t>(line), pixel.x);
    const int32_t end = _firstShown + static_cast<int32_t>(characters.size());
    // The position after the last visible line is already in the next line, which is hidden.
    return Lines != InputLines::Single && place == end && end < Length() ? end - 1 : place;
}

/// Moves the cursor. A double click selects a word. With Shift, selects the text up to the click.
void InputField::OnPointerDown(PointerEvent& event) {
    _wasFocused = _isFocused;
    // Find the position first, because the start of the editing scrolls the text.
    const int32_t place = PositionAt(event), firstShown = _firstShown;
    Selectable::OnPointerDown(event);
    if (!_isFocused) return;
    // The first press on a number selects the whole number. In Arabic and Hebrew texts, `PositionAt` finds no place, so
    // the cursor stays at the end, and a double click selects no word.
    const bool hasPlace = !TextComponent || !TextComponent->Layout().HasRightToLeft();
    if (!_wasFocused && (IsNumber() || !hasPlace)) return;
    _firstShown = firstShown;
    if (event.clickCount == 2 && hasPlace) return SelectWord(place);
    SelectRange(_wasFocused && Input::WentDown(InputKey::Shift) ? _anchor : place, place);
}

void InputField::OnPointerClick(PointerEvent& event) {
    if (!event.dragging) Activate();
}

void InputField::OnBeginDrag(PointerEvent& event) {
    const auto way = event.position - event.pressPosition;
    // If the player wasn't editing this field, a finger that moves up or down scrolls the page. `OnPointerDown` has
    // already selected the field and so started the editing. Deselect the field to end it. The mouse has a wheel to
    // scroll, so it selects several lines instead.
    const bool isMouse = event.id == 0 && Input::HasMouse();
    if (!_wasFocused && !isMouse && std::abs(way.y) > std::abs(way.x) && Pointers::PassDragToParent(event))
        Pointers::Select(nullptr);
}

void InputField::OnDrag(PointerEvent& event) {
    if (_isFocused) SelectRange(_anchor, PositionAt(event));
}

void InputField::OnSelect() {
    Selectable::OnSelect();
    Activate();
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    Deactivate();
}

void InputField::OnSubmit() { Activate(); }

void InputField::Refresh() {
    Selectable::Refresh();
    Show();
}

void InputField::WhenDisabled() {
    Deactivate();
    Selectable::WhenDisabled();
}

/// Returns the part of a single-line text that fits the field. This part starts at `_firstShown`, which is changed here
/// so that the cursor stays visible.
String InputField::VisiblePartOfLine(const String& text) {
    const float width = TextComponent->Rectangle().Width() * TextComponent->PixelsPerUnit();
    const auto layout = LayoutWithoutLimit(text);
    const auto& characters = layout.Characters();
    const auto widthOf = [&](int32_t first, int32_t end) {
        float sum = 0;
        for (int32_t i = first; i < end; ++i) sum += characters[i].width;
        return sum;
    };
    const auto count = static_cast<int32_t>(characters.size());
    // If the cursor is before the visible part, start this part at the cursor.
    _firstShown = std::min({_firstShown, _caret, count});
    // If the cursor is after the visible part, move the start of this part to the right until the cursor fits.
    while (_firstShown < _caret && widthOf(_firstShown, std::min(_caret, count)) > width) ++_firstShown;
    // If the end of the text is visible, show as much as possible before it.
    while (_firstShown > 0 && widthOf(_firstShown - 1, count) <= width) --_firstShown;
    int32_t end = _firstShown;
    for (float usedWidth = 0; end < count && usedWidth + characters[end].width <= width + RoundingError; ++end)
        usedWidth += characters[end].width;
    const auto from = static_cast<size_t>(Utf16::ToBytes(text.View(), _firstShown));
    const auto to = static_cast<size_t>(Utf16::ToBytes(text.View(), end));
    return text.View().substr(from, to - from);
}

/// Returns the text of a field with several lines, starting with the first visible line. `TextComponent` leaves out the
/// lines at the bottom that don't fit. While the player edits the text, the first visible line is chosen so that the
/// cursor stays visible. Otherwise it is the first line of the text.
String InputField::VisibleLines(const String& text) {
    const auto showAll = [&] {
        _firstShown = 0;
        return text;
    };
    if (!_isFocused) return showAll();
    const auto layout = LayoutWithoutLimit(text);
    const auto& lines = layout.Lines();
    const auto count = static_cast<int32_t>(lines.size());
    // A single line can't be scrolled.
    if (count < 2) return showAll();
    const float height = TextComponent->Rectangle().Height() * TextComponent->PixelsPerUnit();
    // The first line needs its whole height. Each further line needs the distance between two lines.
    const float step = lines[0].top - lines[1].top;
    const int32_t visibleCount =
        std::max(1 + static_cast<int32_t>((height - lines[0].height) / step + RoundingError), 1);
    const int32_t caretLine = LineOf(layout, _caret);
    // Scroll only if the line with the cursor would be hidden, and only until it is visible.
    int32_t first = std::clamp(LineOf(layout, _firstShown), caretLine - visibleCount + 1, caretLine);
    // If the last line is visible, don't scroll any further, because the space below it would stay empty.
    first = std::clamp(first, 0, std::max(count - visibleCount, 0));
    _firstShown = lines[first].first;
    return text.View().substr(static_cast<size_t>(Utf16::ToBytes(text.View(), _firstShown)));
}

void InputField::Show() {
    if (Placeholder) Placeholder->SetTint(Color::White().WithAlpha(Length() == 0 ? 1 : 0));
    if (!TextComponent) return;
    const auto all = IsPassword() ? String(std::string(static_cast<size_t>(Length()), '*')) : _text;
    TextComponent->SetText(Lines == InputLines::Single ? VisiblePartOfLine(all) : VisibleLines(all));
    // Create the graphic of the cursor when it is first needed. It has the same rectangle and pivot as the text,
    // because it uses the positions of the characters.
    if (_isFocused && !_caretGraphic) {
        const auto node = SceneNode::Create("Caret", TextComponent->Node());
        const auto rect = node->Add<RectTransform>();
        rect->SetAnchorMin({0, 0});
        rect->SetAnchorMax({1, 1});
        rect->SetSizeDelta({});
        rect->SetPivot(TextComponent->Rectangle().Pivot());
        node->SetLayer(TextComponent->Node()->Layer());
        _caretGraphic = node->Add<InputCaret>();
        _caretGraphic->_field = this;
        _caretGraphic->SetRaycastTarget(false);
    }
    if (!_caretGraphic) return;
    _caretGraphic->Node()->SetActive(_isFocused);
    _caretGraphic->SetVerticesDirty();
}

/// Draws a rectangle behind each selected character. If nothing is selected, draws the cursor.
void InputCaret::FillMesh(UiMesh& mesh) {
    if (!_field || !_field->TextComponent) return;
    auto& text = *_field->TextComponent;
    auto& layout = text.Layout();
    // Update the layout of the text if the text has changed. `Set` returns false if there is no font.
    if (!layout.Set(text.GetText(), text.SettingsFor(text.Rectangle().Size()))) return;
    const auto& characters = layout.Characters();
    const auto count = static_cast<int32_t>(characters.size());
    const float unitsPerPixel = 1 / text.PixelsPerUnit();
    const float height = text.UsedFont()->LineHeight(layout.FontSize());
    const auto add = [&](Vector2 top, float width, const vantrel::Color& color) {
        const Vector2 min{top.x, top.y - height}, max{top.x + width, top.y};
        mesh.AddQuad(min * unitsPerPixel, max * unitsPerPixel, color, {0, 0, 1, 1});
    };
    // Find the selected part of `characters`. The field counts from the start of the whole text, but `characters`
    // begins with the first visible character.
    const int32_t from = std::clamp(std::min(_field->_anchor, _field->_caret) - _field->_firstShown, 0, count);
    const int32_t to = std::clamp(std::max(_field->_anchor, _field->_caret) - _field->_firstShown, 0, count);
    for (int32_t i = from; i < to; ++i) add(characters[i].cursor, characters[i].width, _field->SelectionColor);
    if (from != to) return;
    const Vector2 top = from < count ? characters[from].cursor : layout.End();
    add(top, CaretWidth, _field->CaretColor);
    const auto corner = Rectangle().ToWorld().Point((top - Vector2{0, height}) * unitsPerPixel);
    const auto camera = Canvas::Of(Node().Get())->Root().WorldCamera();
    const auto place = Vector2::Of(camera ? camera->WorldToScreen(corner) : corner);
    GameWindow::SetCursorPlace({place.x, place.y, CaretWidth, height});
}

}
