/*
 * Splits http and https addresses into their parts, strips them for logs and works out where a
 * reply leads. `follow` builds a whole address from a relative location and hands it to
 * `parseAddress`, so both kinds pass the same checks.
 */
#include "base/Address.h"

#include <algorithm>
#include <charconv>

#include "base/TextTools.h"

namespace tilvora {

namespace {
uint16_t usualPort(bool isSecret) {
    return isSecret ? 443 : 80;
}
}  // namespace

std::string Address::hostAndPort() const {
    return port == usualPort(isSecret) ? host : host + ":" + std::to_string(port);
}

std::optional<Address> parseAddress(std::string_view text) {
    if (std::ranges::any_of(text, [](unsigned char c) { return c <= ' ' || c == 127; })) return std::nullopt;
    const size_t scheme = text.find("://");
    if (scheme == std::string_view::npos) return std::nullopt;
    Address address;
    address.isSecret = equalsAnyCase(text.substr(0, scheme), "https");
    if (!address.isSecret && !equalsAnyCase(text.substr(0, scheme), "http")) return std::nullopt;
    text.remove_prefix(scheme + 3);
    text = text.substr(0, text.find('#'));

    const size_t end = std::min(text.find_first_of("/?"), text.size());
    std::string_view host = text.substr(0, end);
    // The last '@' counts, so "me:x@y@host" leaves "host". Done before the port is read, since a
    // password has a colon too.
    if (const size_t user = host.rfind('@'); user != std::string_view::npos) host.remove_prefix(user + 1);
    address.port = usualPort(address.isSecret);
    // A colon with a ']' behind it is part of an IPv6 host: "[::1]" names no port, "[::1]:81"
    // does.
    if (const size_t colon = host.rfind(':');
        colon != std::string_view::npos && host.find(']', colon) == std::string_view::npos) {
        const std::string_view digits = host.substr(colon + 1);
        // Fails on no digits and on numbers above 65535; the check of `stop` refuses "80x".
        const auto [stop, error] = std::from_chars(digits.data(), digits.data() + digits.size(), address.port);
        if (error != std::errc() || stop != digits.data() + digits.size()) return std::nullopt;
        host = host.substr(0, colon);
    }
    if (host.empty()) return std::nullopt;
    address.host = host;
    address.target = text.substr(end);
    if (!address.target.starts_with('/')) address.target.insert(0, "/");
    return address;
}

std::string publicPart(std::string_view address) {
    address = address.substr(0, address.find_first_of("?#"));
    const size_t end = address.find("://"), start = end == std::string_view::npos ? 0 : end + 3;
    const std::string_view scheme = address.substr(0, start), rest = address.substr(start);
    // Looks only before the first slash, so an '@' in the path stays.
    const size_t user = rest.substr(0, rest.find('/')).rfind('@');
    return std::string(scheme) + std::string(rest.substr(user == std::string_view::npos ? 0 : user + 1));
}

std::optional<Address> follow(const Address& from, std::string_view location) {
    if (contains(location.substr(0, location.find_first_of("?#")), "://")) return parseAddress(location);
    const std::string scheme = from.isSecret ? "https:" : "http:";
    if (location.starts_with("//")) return parseAddress(scheme + std::string(location));
    std::string path(location);
    if (!location.starts_with('/')) {
        // The query goes first because it may hold slashes: from "/a/b?c=/d", "e" leads to "/a/e".
        const std::string here = from.target.substr(0, from.target.find('?'));
        path = here.substr(0, here.rfind('/') + 1) + path;
    }
    return parseAddress(scheme + "//" + from.hostAndPort() + path);
}

}  // namespace tilvora
