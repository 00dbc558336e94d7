#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tilvora {

/// The parts of an http or https address.
struct Address {
    bool isSecret = false;
    std::string host;
    uint16_t port = 80;
    std::string target = "/";  // path and query, as written

    /// The host as a header names it: with its port when that is not the usual one.
    std::string hostAndPort() const;
};

/// None for other schemes, missing hosts, and blanks or control characters.
std::optional<Address> parseAddress(std::string_view text);
/// What a log may hold of an address: not its query, nor its user and password.
std::string publicPart(std::string_view address);
/// Where a reply that came from `from` points to.
std::optional<Address> follow(const Address& from, std::string_view location);

}  // namespace tilvora
