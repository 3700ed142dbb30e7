// Soft spots that lie on or before things: the shade under people, halos of lamps, their shine on wet ground, puddles.
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 place;      // from the middle: across and along; the kind; how far they reach
layout(location = 2) in vec4 color;
uniform mat4 toCube;
out vec4 at;
out vec4 paint;
out vec2 ground;

void main()
{
    at = place;
    paint = color;
    ground = position.xz;
    gl_Position = toCube * vec4(position, 1.0);
    if (place.z > 0.5)
        gl_Position.z -= 0.0004 * gl_Position.w;
}
