/*
 * Serves TLS on the loopback address with a certificate made afresh for each server. The
 * constructor fills the context and opens the listening socket before it starts the thread,
 * because serve() reads both from that thread. The destructor ends the accept, waits for the
 * thread and only then frees what it used.
 */
#include "tests/threads/TlsServer.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

namespace tilvora {

namespace {

X509* certify(EVP_PKEY* key) {
    X509* certificate = X509_new();
    // The version field counts from zero, so 2 means X.509 v3, which extensions such as the
    // alternative name need.
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1,
                               0);
    // Issuer and subject are the same name and the key signs itself, so a client that verifies
    // must be given this certificate as its root.
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
    X509_add_ext(certificate, names, -1);
    X509_EXTENSION_free(names);
    X509_sign(certificate, key, EVP_sha256());
    return certificate;
}

std::string toPem(X509* certificate) {
    BIO* text = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(text, certificate);
    char* start = nullptr;
    const long size = BIO_get_mem_data(text, &start);
    // The bytes belong to the BIO, so they are copied before it is freed.
    const std::string pem(start, static_cast<size_t>(size));
    BIO_free(text);
    return pem;
}

}  // namespace

TlsServer::TlsServer(std::string answer) : _answer(std::move(answer)) {
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    EVP_PKEY* key = EVP_RSA_gen(2048);
    X509* certificate = certify(key);
    _certificate = toPem(certificate);
    // The context keeps its own references to certificate and key, hence both can be freed below.
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    X509_free(certificate);
    EVP_PKEY_free(key);
    _context = context;

    _socket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ::bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    ::listen(_socket, 8);
    ::getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    // Port 0 was bound, so the system chose a free one, which getsockname wrote back in network
    // byte order.
    _port = ntohs(address.sin_port);
    _thread = std::thread([this] { serve(); });
}

TlsServer::~TlsServer() {
    ::shutdown(_socket, SHUT_RDWR);  // ends the accept
    // The thread may still use the socket and the context, so both outlive it.
    _thread.join();
    ::close(_socket);
    SSL_CTX_free(static_cast<SSL_CTX*>(_context));
}

void TlsServer::serve() {
    for (int client; (client = ::accept(_socket, nullptr, nullptr)) >= 0; ::close(client)) {
        SSL* tls = SSL_new(static_cast<SSL_CTX*>(_context));
        SSL_set_fd(tls, client);
        char request[4096];
        SSL_accept(tls);
        // A connection counts with its first successful read: three reads add 1, 0 and 0, and a
        // failed handshake adds nothing.
        for (bool isFirst = true; SSL_read(tls, request, sizeof request) > 0; isFirst = false) {
            _connections += isFirst;
            SSL_write(tls, _answer.data(), static_cast<int>(_answer.size()));
        }
        SSL_free(tls);
    }
}

}  // namespace tilvora
