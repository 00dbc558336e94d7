#pragma once

namespace tilvora {

/// Every frame of the client begins with two characters: whether its payload is enciphered, and what it is for.
/// The router's frames have none.
struct Encrypt {
    // The first character.
    static constexpr char NOT_ENCRYPTED = '0';
    static constexpr char ENCRYPTED = '1';
    // The second.
    static constexpr char GET_PUBLIC_KEY = '0';
    static constexpr char SET_SYMMETRIC_KEY = '1';
    static constexpr char ROUTE = '2';
    static constexpr char DEBUG = '4';
    static constexpr char SET_COMPRESSION_MODE = '6';

    enum Handshake : unsigned {
        HANDSHAKE_STARTED = 0,
        HANDSHAKE_PUBLIC_KEY_RECIEVED = 1,
        HANDSHAKE_SYMMETRIC_KEY_RECIEVED = 2,
        HANDSHAKE_COMPLETE = 3,
    };
};

}  // namespace tilvora
