#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace util {

// A text that never changes: a name, an id, a tag. Equal texts are one object, so comparing and copying cost a pointer.
// Absent and empty differ. Texts stay for the life of the program: ids belong here, texts made for display do not.
class Text {
public:
    Text() = default;
    Text(std::nullptr_t) {}
    Text(std::string_view text) : entry_(Intern(text)) {}
    Text(const char* text) : entry_(text ? Intern(text) : nullptr) {}
    Text(const std::string& text) : entry_(Intern(text)) {}

    // Null if there is no such Text yet. For what strangers send, since a Text that is made stays.
    static Text Known(std::string_view text);

    bool IsNull() const { return !entry_; }
    explicit operator bool() const { return entry_; }
    bool IsNullOrEmpty() const { return !entry_ || entry_->size == 0; }

    // An absent text reads as the empty one here.
    std::string_view View() const {
        return entry_ ? std::string_view(entry_->Characters(), entry_->size) : std::string_view();
    }
    operator std::string_view() const { return View(); }
    const char* CString() const { return entry_ ? entry_->Characters() : ""; }
    std::size_t Size() const { return entry_ ? entry_->size : 0; }

    bool StartsWith(std::string_view part) const { return View().starts_with(part); }
    bool Contains(std::string_view part) const { return View().find(part) != std::string_view::npos; }

    // Depends on the characters alone, so it may decide an order that peers share.
    std::uint32_t Hash() const { return entry_ ? entry_->hash : 0; }

    friend bool operator==(Text a, Text b) { return a.entry_ == b.entry_; }
    friend bool operator==(Text a, std::string_view b) { return a.entry_ && a.View() == b; }
    friend bool operator==(Text a, const std::string& b) { return a == std::string_view(b); }
    friend bool operator==(Text a, const char* b) { return a == std::string_view(b); }
    friend bool operator==(Text a, std::nullptr_t) { return !a.entry_; }

private:
    struct Entry {
        std::uint32_t size;
        std::uint32_t hash;
        const char* Characters() const { return reinterpret_cast<const char*>(this + 1); }
    };
    static const Entry* Intern(std::string_view text, bool mayMake = true);

    const Entry* entry_ = nullptr;
};

Text operator+(Text a, std::string_view b);

}  // namespace util
