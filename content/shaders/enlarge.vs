// A rectangle that covers the whole picture. Drivers without a graphics card enlarge it many times faster than a triangle.
uniform vec4 part;               // of the picture that is read: its lower left corner, and its upper right one
out vec2 place;

void main()
{
    int corner = gl_VertexID % 6;
    vec2 at = vec2(corner == 1 || corner == 2 || corner == 4 ? 1.0 : 0.0, corner == 2 || corner > 3 ? 1.0 : 0.0);
    place = mix(part.xy, part.zw, at);
    gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
}
