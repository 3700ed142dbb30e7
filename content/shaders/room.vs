// Rooms: every corner knows its place in the picture of the room's light.
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 facing;
layout(location = 2) in vec2 place;
layout(location = 3) in vec4 color;
layout(location = 4) in vec2 lightPlace;
layout(location = 5) in vec4 wall;

uniform mat4 toCube;
uniform vec2 lens;               // from metres before the lens to depth: far from the town's middle the matrix alone is wrong by more than a note is thick
uniform vec4 hidden;             // 1 for each of the four walls that the camera looks through, less where it looks in from outside

out vec3 world;
out vec3 normal;
out vec2 texel;
out vec2 lightTexel;
out vec4 tint;                   // alpha: glow

void main()
{
    world = position;
    normal = facing.xyz;
    texel = place;
    lightTexel = lightPlace;
    tint = vec4(color.rgb, 1.0 - color.a);
    gl_Position = toCube * vec4(position, 1.0);
    gl_Position.z = lens.x * gl_Position.w + lens.y;
    // What goes on behind a wall is there only while that wall isn't; nothing does where one looks in from outside.
    if ((wall.x > 0.5 && hidden[int(wall.x - 0.5)] > 0.5) || (wall.y > 0.5 && hidden[int(wall.y - 0.5)] < 0.9) || (wall.z > 0.5 && hidden[int(wall.z - 0.5)] < 0.9))
        gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
}
