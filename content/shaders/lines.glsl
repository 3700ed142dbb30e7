// Beside its colour each pixel of the world keeps in alpha how strongly it shines, from 0.45 on, or to which flat piece it
// belongs, from 0.02 to 0.42. 0 is for whatever gets no drawn line: people have their own.
const float pieces = 0.40;

// The inverse of the distance changes evenly over whatever is flat, so that the finishing pass finds a line where it doesn't.
float pieceOf(vec3 n)
{
    float near = gl_FragCoord.w;
    return 0.02 + pieces * fract(near * 12.0 + dot(n, vec3(0.13, 0.40, 0.27)) * min(near * 10.0, 1.0));
}

// Behind everything lies the sky, in which the formula above ends.
const float nothing = 0.02;

float keptBeside(float shining, float piece)
{
    return shining > 0.01 ? 0.45 + 0.33 * shining : piece;
}
