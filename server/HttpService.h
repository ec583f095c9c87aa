#pragma once
#include "server/Settings.h"

class Server;
class HttpListener;

/// Offers a server over HTTP: POST /enter_tollgate with the body as text. Whatever goes wrong, the answer has
/// status 200 and tells it as JSON.
class HttpService {
public:
    /// Opens the port of the settings; 0 takes a free one.
    explicit HttpService(const Settings& settings);
    ~HttpService();
    int port() const { return mPort; }

    /// Serves until another thread stops it.
    void run(Server& server);
    void stop();

private:
    std::unique_ptr<HttpListener> mListener;
    int mPort;
};
