"""An HTTP server with a thread for each connection. Tests can let it send an answer late, only in part or never."""

from __future__ import annotations

import gzip
import socket
import struct
from contextlib import suppress
from http.client import responses
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer
from threading import active_count
from time import sleep
from typing import Any, Callable

# Each connection has a thread and takes one of the files that the server can open, usually 1024. It needs some of them
# to save the game.
MAX_THREADS = 200


class Headers(dict):
    """The headers of a request, with their names in lower case."""

    def text(self, name: str) -> str:
        return self.get(name, "")


class Request:
    def __init__(self, method: str, target: str, headers: Headers) -> None:
        self.method = method
        self.path, _, self.query = target.partition("?")
        self.headers = headers
        self.body = b""


class Response:
    """An answer, and how it fails in a test."""

    def __init__(self, body: bytes = b"", status: int = 200,
                 content_type: str = "text/html; charset=utf-8",
                 headers: dict[str, str] | None = None) -> None:
        """Creates an answer. A test can then add faults to it: a delay, a cut or lost answer, damaged compression, or
        several copies."""
        self.body = body
        self.status = status
        self.content_type = content_type
        self.headers = headers or {}
        self.delay_ms = 0
        self.cut_after: int | None = None
        self.drop = False
        self.spoil_encoding = False
        self.copies = 1

    def to_bytes(self, is_gzip_accepted: bool) -> bytes:
        """Returns the answer as it is sent. Bodies of more than 1 kB are compressed if the client accepts that."""
        body = self.body
        headers = dict(self.headers)
        if body:
            headers["Content-Type"] = self.content_type
        if is_gzip_accepted and len(body) > 1024:
            body = gzip.compress(body, compresslevel=1)
            headers["Content-Encoding"] = "gzip"
        if self.spoil_encoding:  # A test checks how the client handles gzip data that it can't unpack.
            headers["Content-Encoding"] = "gzip"
            body = body[:20] + b"spoilt" + body[26:]
        headers["Content-Length"] = str(len(body))
        lines = [f"HTTP/1.1 {self.status} {responses.get(self.status, 'Status')}"]
        lines += [f"{name}: {value}" for name, value in headers.items()]
        return "\r\n".join(lines).encode() + b"\r\n\r\n" + body


class HttpServer(ThreadingHTTPServer):
    """Listens on the loopback interface, on `port` or with an open socket."""

    request_queue_size = 64  # the number of connections that can wait for a thread

    def __init__(self, port: int, admits: Callable[[Request], bool], listener: int | None = None) -> None:
        """Opens the port. `admits` decides from the path and the headers whether a request is processed. `listener` is
        the file descriptor of an open socket, which is used instead of the port."""
        super().__init__(("127.0.0.1", port), Connection, bind_and_activate=listener is None)
        if listener is not None:
            self.socket = socket.socket(fileno=listener)
        self.port: int = self.socket.getsockname()[1]
        self.admits = admits

    def verify_request(self, request: Any, client_address: Any) -> bool:
        """Returns false if there are too many connections. The new one is then closed."""
        return active_count() < MAX_THREADS

    def serve(self, answer: Callable[[Request], Response]) -> None:
        """Answers requests until shutdown() is called."""
        self.answer = answer
        self.serve_forever()


class Connection(BaseHTTPRequestHandler):
    """Answers the requests of one connection until the client or a fault closes it."""

    protocol_version = "HTTP/1.1"  # keeps the connection open after an answer
    disable_nagle_algorithm = True  # Otherwise the end of a long answer could wait for 40 ms.
    server: HttpServer

    def handle(self) -> None:
        with suppress(OSError, ValueError):  # The client has closed the connection, or its request isn't valid.
            super().handle()

    def answer(self) -> None:
        headers = Headers((name.lower(), value) for name, value in self.headers.items())
        request = Request(self.command, self.path, headers)
        if self.server.admits(request):
            request.body = self._read_body(headers)
            self._send(self.server.answer(request))
        else:  # Don't read the body, which may be large. So no other request can follow on this connection.
            self.close_connection = True
            self._send(Response(status=403))

    do_GET = do_POST = do_DELETE = answer

    def _read_body(self, headers: Headers) -> bytes:
        """Returns the body of the request. A "chunked" body consists of pieces. Before each one, there is a line with
        its length as a hexadecimal number. The last piece has the length 0."""
        if headers.text("transfer-encoding").lower() != "chunked":
            return self._read(int(headers.get("content-length", 0)))
        pieces = []
        while size := int(self.rfile.readline(100).partition(b";")[0], 16):
            pieces.append(self._read(size))
            self.rfile.readline(3)  # the line break after the piece
        while self.rfile.readline(65537).strip():
            pass  # Headers may follow the last piece.
        return b"".join(pieces)

    def _read(self, length: int) -> bytes:
        data = self.rfile.read(length)
        if len(data) != length:
            raise ValueError("The client has stopped in the middle of a request")
        return data

    def _send(self, response: Response) -> None:
        """Sends the answer in one piece, with the faults that a test has asked for."""
        sleep(response.delay_ms / 1000)
        if response.drop:
            # Cut the connection, so that the client gets an error instead of a normal end.
            self.connection.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
            self.connection.close()
            self.close_connection = True
            return
        data = response.to_bytes("gzip" in self.headers.get("accept-encoding", ""))
        if response.cut_after is not None:
            data = data[:data.index(b"\r\n\r\n") + 4 + response.cut_after]
            self.close_connection = True
        self.wfile.write(data * response.copies)

    def log_message(self, *arguments: object) -> None:
        """Prints nothing. The journal contains the requests."""
