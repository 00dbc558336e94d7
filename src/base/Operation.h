#pragma once

#include <array>
#include <cstring>
#include <type_traits>

namespace tilvora {

/// Names a member function, so that two mentions of the same one can be compared: `Operation(&Window::close)`.
/// An inherited function belongs to the class that declares it.
class Operation {
public:
    template <class Member>
        requires std::is_member_function_pointer_v<Member>
    explicit Operation(Member member) : _type(&TYPE<Member>) {
        static_assert(sizeof member <= sizeof _code);
        std::memcpy(_code.data(), &member, sizeof member);
    }

    /// The member function again; `Member` must be the type that this was made from.
    template <class Member>
    Member as() const {
        Member member;
        std::memcpy(&member, _code.data(), sizeof member);
        return member;
    }

    bool operator==(const Operation&) const = default;

private:
    template <class Member>
    static constexpr char TYPE = 0;

    const void* _type;
    std::array<char, 2 * sizeof(void*)> _code{};
};

}  // namespace tilvora
