// Scenery as the sun sees it.
layout(location = 0) in vec3 position;
uniform mat4 toCube;

void main()
{
    gl_Position = toCube * vec4(position, 1.0);
}
