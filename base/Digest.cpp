#include "base/Digest.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>

namespace {
template <auto free> struct Free {
    template <class T> void operator()(T* object) const { free(object); }
};
using Key = std::unique_ptr<EVP_PKEY, Free<EVP_PKEY_free>>;
using Memory = std::unique_ptr<BIO, Free<BIO_free>>;
using Context = std::unique_ptr<EVP_MD_CTX, Free<EVP_MD_CTX_free>>;

const unsigned char* bytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string hex(const unsigned char* bytes, size_t count) {
    std::string out;
    for (size_t i = 0; i < count; ++i) {
        out += "0123456789abcdef"[bytes[i] >> 4];
        out += "0123456789abcdef"[bytes[i] & 15];
    }
    return out;
}

std::string digest(const EVP_MD* kind, std::string_view text) {
    unsigned char out[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(text.data(), text.size(), out, &size, kind, nullptr))
        throw std::runtime_error("no digest");
    return hex(out, size);
}
}

std::string md5(std::string_view text) {
    static EVP_MD* const algorithm = EVP_MD_fetch(nullptr, "MD5", nullptr); // EVP_md5() looks it up each time
    return digest(algorithm, text);
}
std::string sha256(std::string_view text) { return digest(EVP_sha256(), text); }

std::string randomToken(int bytes) {
    std::vector<unsigned char> out(size_t(bytes), 0);
    if (RAND_bytes(out.data(), bytes) != 1) throw std::runtime_error("no random bytes");
    return hex(out.data(), out.size());
}

bool verifySignature(const std::string& publicKey, std::string_view bytes, std::string_view signature) {
    const Memory pem(BIO_new_mem_buf(publicKey.data(), int(publicKey.size())));
    const Key key(PEM_read_bio_PUBKEY(pem.get(), nullptr, nullptr, nullptr));
    const Context context(EVP_MD_CTX_new());
    return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1
           && EVP_DigestVerify(context.get(), bytesOf(signature), signature.size(), bytesOf(bytes),
                               bytes.size())
                  == 1;
}

std::string sign(const std::string& privateKey, std::string_view bytes) {
    const Memory pem(BIO_new_mem_buf(privateKey.data(), int(privateKey.size())));
    const Key key(PEM_read_bio_PrivateKey(pem.get(), nullptr, nullptr, nullptr));
    const Context context(EVP_MD_CTX_new());
    size_t size = 0;
    if (!key || EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1
        || EVP_DigestSign(context.get(), nullptr, &size, bytesOf(bytes), bytes.size()) != 1)
        throw std::runtime_error("cannot sign");
    std::string signature(size, '\0');
    EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &size, bytesOf(bytes),
                   bytes.size());
    return signature;
}
