#version 330

// A shape is a quad: where it stands, and numbers that its painter explains. Points of a shape are pixels from its upper left.
layout(location = 0) in vec4 originAcross;
layout(location = 1) in vec4 downSize;
layout(location = 2) in vec4 range;
layout(location = 3) in vec4 first;
layout(location = 4) in vec4 second;
layout(location = 5) in vec4 third;
layout(location = 6) in vec4 top;
layout(location = 7) in vec4 bottom;
layout(location = 8) in vec4 line;
layout(location = 9) in vec4 behind;

uniform mat4 toClip;

out vec2 point;
flat out vec2 size;
flat out vec4 one;
flat out vec4 two;
flat out vec4 three;
flat out vec4 topColor;
flat out vec4 bottomColor;
flat out vec4 lineColor;
flat out vec4 behindColor;

const vec2 corners[6] = vec2[](vec2(0, 0), vec2(0, 1), vec2(1, 1), vec2(0, 0), vec2(1, 1), vec2(1, 0));

void main()
{
    point = mix(range.xy, range.zw, corners[gl_VertexID % 6]);
    size = downSize.zw;
    one = first;
    two = second;
    three = third;
    topColor = top;
    bottomColor = bottom;
    lineColor = line;
    behindColor = behind;
    gl_Position = toClip * vec4(originAcross.xy + point.x * originAcross.zw + point.y * downSize.xy, 0, 1);
}
