// Scenery and movable things as the sun sees them.
layout(location = 0) in vec3 position;
#ifdef MOVED
layout(location = 7) in vec4 rowX;
layout(location = 8) in vec4 rowY;
layout(location = 9) in vec4 rowZ;
#endif
uniform mat4 toCube;

void main()
{
#ifdef MOVED
    vec4 p = vec4(position, 1.0);
    gl_Position = toCube * vec4(dot(rowX, p), dot(rowY, p), dot(rowZ, p), 1.0);
#else
    gl_Position = toCube * vec4(position, 1.0);
#endif
}
