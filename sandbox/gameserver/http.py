"""An HTTP server with a thread for each connection. Tests can let it send an answer late, only in part or never, which
ready-made servers can't do."""

from __future__ import annotations

import socket
import struct
import zlib
from contextlib import suppress
from threading import Event, Thread
from time import sleep
from typing import BinaryIO, Callable, Iterator

MAX_BODY = 64 * 1024 * 1024  # in bytes
PIECE = 64 * 1024  # the number of bytes that are read at once
GZIP_FORMAT = 31  # the value with which zlib writes the gzip format
MOST_HEADERS = 100
LONGEST_HEAD = 16 * 1024  # the highest size of the first line and the headers together
# The highest number of open connections. The client needs ten, and a browser six.
MOST_CONNECTIONS = 64
REASONS = {200: "OK", 204: "No Content", 400: "Bad Request", 403: "Forbidden", 404: "Not Found",
           413: "Content Too Large", 500: "Internal Server Error",
           503: "Service Unavailable"}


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
        self.is_trusted = False

    @property
    def has_body(self) -> bool:
        return "transfer-encoding" in self.headers or length_of(self.headers) > 0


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

    def to_bytes(self, gzip: bool) -> bytes:
        """Returns the answer as it is sent. Bodies of more than 1 kB are compressed if the client accepts that."""
        body = self.body
        headers = dict(self.headers)
        if body:
            headers["Content-Type"] = self.content_type
        if gzip and len(body) > 1024:
            compressor = zlib.compressobj(1, zlib.DEFLATED, GZIP_FORMAT)
            body = compressor.compress(body) + compressor.flush()
            headers["Content-Encoding"] = "gzip"
        if self.spoil_encoding:  # A test checks how the client handles gzip data that it can't unpack.
            headers["Content-Encoding"] = "gzip"
            body = body[:20] + b"spoilt" + body[26:]
        headers["Content-Length"] = str(len(body))
        lines = [f"HTTP/1.1 {self.status} {REASONS.get(self.status, 'Status')}"]
        lines += [f"{name}: {value}" for name, value in headers.items()]
        return "\r\n".join(lines).encode() + b"\r\n\r\n" + body


class HttpServer:
    """Listens on the loopback interface, on `port` or with an open socket. `admits` decides from the headers whether a
    request is processed, and marks trusted requests."""

    def __init__(self, port: int, admits: Callable[[Request], bool], listener: int | None = None) -> None:
        """Opens the port. `admits` returns true if a request may be answered. It also sets `is_trusted` if the request
        can come from the player's client, and not only from a web page or another user of this machine. `listener` is
        the file descriptor of an open socket, which is used instead of the port."""
        self._admits = admits
        # Open connection -> true if the player's client uses it, which has sent a trusted request. If there are too
        # many connections, the server closes one of the others.
        self._connections: dict[socket.socket, bool] = {}
        self._closed = False
        # This event is set while the server accepts connections. It is cleared while a test makes the server
        # unreachable.
        self._reachable = Event()
        self._reachable.set()
        # True if the program that started the server also gave it the socket. That program still needs the socket
        # afterwards, so the server doesn't close it.
        self._is_lent = listener is not None
        if self._is_lent:
            self._listener = socket.socket(fileno=listener)
        else:
            self._listener = self._bind(port)
            self._listener.listen(64)
        self.port: int = self._listener.getsockname()[1]

    @staticmethod
    def _bind(port: int) -> socket.socket:
        listener = socket.socket(socket.AF_INET, socket.SOCK_STREAM)
        listener.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
        listener.bind(("127.0.0.1", port))
        return listener

    def serve(self, handle: Callable[[Request], Response]) -> None:
        """Accepts connections until close() is called. Each connection gets a thread."""
        while not self._closed:
            try:
                connection, _ = self._listener.accept()
            except OSError:
                self._reachable.wait()  # The server is closed or unreachable.
                continue
            if self._closed:
                # The server is closing. The client repeats its request, and the next server on this port answers it.
                return connection.close()
            self._connections[connection] = False
            if len(self._connections) > MOST_CONNECTIONS:
                self._close_untrusted_connection()
            Thread(target=self._serve_connection, args=(connection, handle), daemon=True).start()

    def _close_untrusted_connection(self) -> None:
        """Closes a connection that hasn't sent a trusted request, to make room for the player."""
        untrusted = next(connection for connection, is_trusted in list(self._connections.items()) if not is_trusted)
        self._connections.pop(untrusted, None)
        with suppress(OSError):
            untrusted.shutdown(socket.SHUT_RDWR)  # The connection's thread then closes the socket.

    def close(self) -> None:
        self._closed = True
        if not self._is_lent:  # The owner of a lent socket still needs it.
            self._shut(self._listener)
        self._reachable.set()

    def vanish(self, seconds: float) -> None:
        """Makes the server unreachable for some seconds: refuses new connections and cuts the open ones."""
        self._reachable.clear()
        self._shut(self._listener)
        # The new socket keeps the port, so that no other program can take it. It doesn't listen yet, so connections are
        # refused.
        self._listener = self._bind(self.port)
        for connection in list(self._connections):
            reset(connection)
        sleep(seconds)
        self._listener.listen(64)
        self._reachable.set()

    @staticmethod
    def _shut(listener: socket.socket) -> None:
        try:
            listener.shutdown(socket.SHUT_RDWR)
        except OSError:
            pass
        listener.close()

    def _serve_connection(self, connection: socket.socket, handle: Callable[[Request], Response]) -> None:
        """Answers the requests of one connection until the client or a fault closes it."""
        try:
            connection.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
            with connection.makefile("rb") as stream:
                while (request := read_head(stream)) is not None:
                    if length_of(request.headers) > MAX_BODY:
                        connection.sendall(Response(status=413).to_bytes(gzip=False))
                        break
                    response = self._answer(connection, request, read_body(stream, request.headers), handle)
                    if not send_response(connection, response, request):
                        break
        except (OSError, ValueError):
            pass  # The client has closed the connection, or doesn't send HTTP.
        finally:
            self._connections.pop(connection, None)
            connection.close()

    def _answer(self, connection: socket.socket, request: Request, body: Iterator[bytes],
                handle: Callable[[Request], Response]) -> Response:
        """Reads the body of a request, and returns the answer. Requests that the server doesn't admit get an error."""
        is_admitted = self._admits(request)
        if request.is_trusted and connection in self._connections:
            # The player's client uses this connection. If there are too many connections, this one stays open.
            self._connections[connection] = True
        if not is_admitted:
            for _ in body:  # The client gets the answer only if its whole request is read.
                pass
            return Response(status=403)
        # Before sending a large body, some clients ask whether the server accepts it. They wait for this answer.
        if request.headers.text("expect").lower() == "100-continue":
            connection.sendall(b"HTTP/1.1 100 Continue\r\n\r\n")
        request.body = b"".join(body)
        return handle(request)


def read_head(stream: BinaryIO) -> Request | None:
    """Reads the first line and the headers of a request. Returns None if the client has closed the connection. Raises
    ValueError if there are too many or too long headers."""
    remaining_length = LONGEST_HEAD

    def next_line() -> str:
        nonlocal remaining_length
        line = stream.readline(remaining_length)
        remaining_length -= len(line)
        if not remaining_length:
            raise ValueError("The request has too long a head")
        return line.decode("latin-1").rstrip("\r\n")

    if not (line := next_line()):
        return None
    method, target, _ = line.split(" ", 2)
    headers = Headers()
    while (line := next_line()):
        if len(headers) == MOST_HEADERS:
            raise ValueError("The request has too many headers")
        name, _, value = line.partition(":")
        headers[name.lower()] = value.strip()
    return Request(method, target, headers)


def length_of(headers: Headers) -> int:
    """Returns the length of a request's body in bytes, as the headers give it."""
    length = int(headers.get("content-length", 0))
    if length < 0:
        raise ValueError("A body can't be shorter than nothing")
    return length


def read_body(stream: BinaryIO, headers: Headers) -> Iterator[bytes]:
    """Yields the body of a request in small pieces. A "chunked" body has the length of each piece before it, as a
    hexadecimal number. The last piece has the length 0."""
    if headers.text("transfer-encoding").lower() != "chunked":
        yield from read_exactly(stream, length_of(headers))
        return

    def read_size() -> int:
        """Returns the length of the next piece. Further information can follow it after a semicolon."""
        return int(stream.readline(100).partition(b";")[0], 16)

    total = 0
    while size := read_size():
        total += size
        if not 0 < size <= total <= MAX_BODY:
            raise ValueError("The request is too long")
        yield from read_exactly(stream, size)
        stream.readline(3)  # the line break after the piece
    while stream.readline(65537).strip():
        pass  # Headers may follow the last piece.


def read_exactly(stream: BinaryIO, length: int) -> Iterator[bytes]:
    """Yields the next `length` bytes in small pieces. Raises ValueError if the client stops before."""
    while length:
        data = stream.read(min(length, PIECE))
        if not data:
            raise ValueError("The client has stopped in the middle of a request")
        length -= len(data)
        yield data


def send_response(connection: socket.socket, response: Response, request: Request) -> bool:
    """Sends the answer, with the faults that a test has asked for. Returns true if the connection can be used for
    another request."""
    if response.delay_ms:
        sleep(response.delay_ms / 1000)
    if response.drop:
        reset(connection)
        return False
    data = response.to_bytes(gzip="gzip" in request.headers.text("accept-encoding"))
    if response.cut_after is not None:
        head = data.index(b"\r\n\r\n") + 4
        connection.sendall(data[:head + response.cut_after])
        return False
    connection.sendall(data * response.copies)
    return request.headers.text("connection").lower() != "close"


def reset(connection: socket.socket) -> None:
    """Cuts the connection, so that the other side gets an error instead of a normal end."""
    try:
        connection.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
        connection.shutdown(socket.SHUT_RD)
    except OSError:
        pass
    connection.close()
